/*
 * Answers the home page: today's counts, assets, the chart of the last days and the films.
 */
import type { Answers } from "../calls/call";
import { readCompany } from "../company";
import { assets } from "../home/assets";
import { films, moreFilms } from "../home/films";
import { lastDays } from "../home/lastDays";
import { todayCounts } from "../home/today";

/**
 * In milliseconds, to compare with Date.now().
 */
const WEEK = 7 * 86_400_000;

export default {
  count: { right: "quiet", read: todayCounts },
  capital: { right: "quiet", read: assets },
  chartInOutNew: { right: "quiet", read: lastDays },
  getVideo: {
    right: "open",
    // The T in place of the space makes the stored time an ISO date-time for Date.parse. After
    // seven days isShow turns 0, but the list is still sent.
    look({ db }) {
      // The home page offers them while the company is new.
      const isNew = Date.now() - Date.parse(readCompany(db).made.replace(" ", "T")) < WEEK;
      return { info: { isShow: isNew ? 1 : 0, list: [...films, moreFilms] } };
    },
  },
  getVideoFull: { right: "login", look: () => ({ info: { list: films } }) },
} satisfies Answers<"index">;
