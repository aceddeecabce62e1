import type { Module } from "../calls/call";
import { remotePage, remoteText } from "../papers/remote";

export default {
  getPrintsRemoteStr: { right: "login", run: ({ user }) => ({ info: { str: remoteText(user) } }) },
  // Its text says who has asked.
  printsRemote: { right: "open", link: true, run: remotePage },
} satisfies Module;
