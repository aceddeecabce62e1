/*
 * Answers two events of a printing client: a login, which hands out a random ticket, and a print
 * request, which must bring that ticket back. Both first pass `check`, and any error there ends in
 * a failed login.
 */
import { randomBytes } from "node:crypto";
import { signatureOf, type RemotePrintMessage } from "../contract/remotePrint";
import { isFresh } from "./calls/answer";
import type { Keys } from "./calls/request";
import { findUser } from "./calls/users";
import type { Db } from "./db/database";
import type { Listen } from "./sockets";

/** Signs phones in and takes what they want printed. No printer can sign in here: none is ever online. */
export const remotePrinting =
  (db: Db, keys: Keys): Listen =>
  ({ emit }) => {
    let ticket = "";

    function check(text: string): RemotePrintMessage["header"] {
      const { header, body } = JSON.parse(text) as RemotePrintMessage;
      // The signature is split off because it covers the other header fields and the body, not
      // itself.
      const { signature, ...signed } = header;
      const isSigned = header.app_key === keys.app_key && signature === signatureOf(signed, body, keys.app_secret);
      if (!isSigned || !isFresh(header.timeStamp)) throw new Error("Not signed by this application");
      findUser(db, header.token);
      return header;
    }
    return (event, text) => {
      try {
        const header = check(text);
        if (event === "login") {
          ticket = randomBytes(18).toString("base64url");
          emit("loginSuc", JSON.stringify({ state: "success", ticket }));
        } else if (event === "prints") emit(ticket && header.ticket === ticket ? "printerNotOnLine" : "loginFail", "");
      } catch {
        // A message that fails also ends the earlier login, so the client needs a new ticket.
        ticket = "";
        emit("loginFail", "");
      }
    };
  };
