/*
 * Hands a user the remote text for his id, and serves the remote print page as a link.
 */
import type { Answers } from "../calls/call";
import { remoteAsker, remotePage, remoteText } from "../papers/remote";

export default {
  getPrintsRemoteStr: { right: "login", look: ({ user }) => ({ info: { str: remoteText(user.id) } }) },
  printsRemote: { right: "open", asker: remoteAsker, link: true, read: remotePage },
} satisfies Answers<"socket_io">;
