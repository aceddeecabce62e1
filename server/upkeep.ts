import { now } from "./calls/fields";
import type { Db } from "./db/database";
import { allKinds } from "./records/allKinds";
import { renewSearch } from "./records/search";
import { told } from "./startError";

const DAY = 86_400_000;
/** A phone keeps a form for 30 days after it was last open; before that, it may have been open for weeks. */
const FORM_LIVES = 60 * DAY;

/** At every start, and daily while the server runs. What fails can wait a day: a full disk must not end the server. */
export function tidy(db: Db) {
  try {
    db.measure();
    db.run("DELETE FROM new_token_used WHERE time < ?", now(new Date(Date.now() - FORM_LIVES)));
    renewSearch(db, Object.values(allKinds));
  } catch (error) {
    console.error(told(error));
  }
}
