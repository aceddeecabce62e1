/*
 * Drives `usePictures` inside a bare component, with uploads that stay open until the test answers
 * them by file name. This lets a test remove, reset or save while a picture is still on its way.
 * What is checked is the order of the uploads, the addresses told to `changed`, and whether a save
 * waits.
 */
import { flushPromises, mount } from "@vue/test-utils";
import { expect, test, vi } from "vitest";
import { defineComponent } from "vue";
import { feedback } from "@/trait/feedback";
import { useSave } from "@/trait/formSubmit";
import type { Uploaded } from "@/trait/upload";
import { usePictures } from "./pictures";

// Pictures on their way share one local address here, so nothing in these tests can tell them
// apart by it.
URL.createObjectURL = () => "blob:local";
URL.revokeObjectURL = () => {};

/** A field whose uploads are answered by hand, by the name of the file. */
function field() {
  // An answered name stays in the map, so `asked` lists the uploads begun so far, in the order
  // they began.
  const answers = new Map<string, (uploaded: Uploaded) => void>();
  const changed = vi.fn();
  let pictures!: ReturnType<typeof usePictures>;
  const upload = (file: File) => new Promise<Uploaded>((done) => answers.set(file.name, done));
  mount(
    defineComponent(() => {
      // `usePictures` injects and registers an unmount hook, which Vue allows only during setup;
      // hence the mounted component that draws nothing.
      pictures = usePictures(upload, changed);
      return () => null;
    }),
  );
  // Not awaited: the promise of `add` settles only after the uploads are answered, which the test
  // does later.
  const pick = (...names: string[]) => void pictures.add(names.map((name) => new File([], name)));
  async function answer(name: string, uploaded: Uploaded = { address: `/files/${name}.jpg` }) {
    answers.get(name)!(uploaded);
    await flushPromises();
  }
  const waiting = () => pictures.pictures.value.map(({ message }) => message);
  return { pictures, changed, pick, answer, asked: () => [...answers.keys()], waiting };
}

test("pictures go out one after the other, and one change tells them all", async () => {
  const { pictures, changed, pick, answer, asked, waiting } = field();
  pick("a", "b", "c");
  // The three pictures show at once, but only the first upload has begun; the loop waits for its
  // answer before it asks for "b".
  expect([asked(), waiting()]).toEqual([["a"], ["上传中", "上传中", "上传中"]]);
  await answer("a");
  expect([asked(), pictures.getRetString()]).toEqual([["a", "b"], "/files/a.jpg"]);
  await answer("b");
  await answer("c");
  expect(changed.mock.calls).toEqual([["/files/a.jpg,/files/b.jpg,/files/c.jpg"]]);
});

test("a save waits for the pictures, and ends where one is refused; one that is taken out holds nobody up", async () => {
  const { pictures, pick, answer } = field();
  const save = vi.fn(async () => false);
  const { once, saving } = useSave();
  async function saveWith(file: string, step: () => unknown) {
    pick(file);
    // The picked file holds the save back: `saving` is already true while `save` has not been
    // called.
    const done = once(save);
    await flushPromises();
    expect([save.mock.calls.length, saving.value]).toEqual([0, true]);
    await step();
    await done;
    // Taking the calls out makes the count start from zero for the next file.
    return save.mock.calls.splice(0).length;
  }
  expect(await saveWith("a", () => answer("a"))).toBe(1);
  // A refusal makes the promise of `add` give false, and the save is given up.
  expect(await saveWith("b", () => answer("b", { fault: "只能上传图片" }))).toBe(0);
  // Taking the picture out ends the wait for its upload, which never gets an answer here. That
  // counts as no refusal, so the save goes ahead.
  expect(await saveWith("c", () => pictures.remove(pictures.pictures.value.at(-1)!))).toBe(1);
});

test("a refused picture leaves the field with its message; the others stay", async () => {
  const { changed, pick, answer } = field();
  pick("a", "b", "c");
  await answer("a");
  await answer("b", { fault: "只能上传图片" });
  expect(feedback.toast?.title).toBe("只能上传图片");
  await answer("c");
  // The refusal of "b" does not end the run: "c" is still sent, and the one report comes after it,
  // without "b".
  expect(changed.mock.calls).toEqual([["/files/a.jpg,/files/c.jpg"]]);
});

test("late answers touch nothing after a reset, and find their picture after a deletion", async () => {
  const { pictures, changed, pick, answer, asked } = field();
  pick("a", "b");
  pictures.reset();
  pick("c", "d");
  await answer("a");
  // "b" was never sent, as it had left the field before its turn came. The answer for "a" finds
  // its picture gone and adds no address.
  expect([asked(), pictures.getRetString()]).toEqual([["a", "c"], ""]);
  await pictures.remove(pictures.pictures.value[0]!);
  await answer("c");
  await answer("d");
  expect(changed.mock.calls.at(-1)).toEqual(["/files/d.jpg"]);
});

test("a stored picture is told by its full size, also after its neighbour was deleted", async () => {
  const { pictures, changed } = field();
  pictures.initList(["/1.s.jpg", "/2.s.jpg", "/3.s.jpg"], ["/1.jpg", "/2.jpg", "/3.jpg"]);
  await pictures.remove(pictures.pictures.value[1]!);
  expect(changed).toHaveBeenCalledWith("/1.jpg,/3.jpg");
  pictures.initOne("/4.jpg", "");
  // An empty full size falls back to the address itself.
  expect(pictures.getRetString()).toBe("/4.jpg");
});
