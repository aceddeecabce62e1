import { watch } from "vue";

/** Settles once that holds; at once when it does already. */
export const until = (holds: () => boolean) =>
  new Promise<void>((done) => {
    if (holds()) done();
    else watch(holds, () => done(), { once: true, flush: "sync" });
  });
