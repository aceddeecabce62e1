/*
 * Takes an uploaded picture with an optional small version, checks what it belongs to and how
 * large it is, and answers with the address that `keepPicture` gives it.
 */
import { allBillKinds } from "../../contract/bills";
import { MOST_PICTURE_BYTES } from "../../contract/picture";
import type { Answers } from "../calls/call";
import { keepPicture } from "../files";
import { Refusal } from "../refusal";

/** What a picture can belong to. */
const owners = new Set<string>(["user", "store", "goods", "printXp", ...allBillKinds]);

export default {
  image: {
    right: "login",
    most: MOST_PICTURE_BYTES + 2 * 1024 * 1024, // with its thumbnail and the fields around them
    async runSlow({ db, fields, files }) {
      const { file, thumb } = files ?? {};
      if (!owners.has(fields.path ?? "")) throw new Refusal("图片类别不正确");
      if (!file?.length) throw new Refusal("请选择图片");
      // `most` bounds the call as a whole, so a picture sent without a thumbnail could still be
      // almost 2 MB too large here.
      if (file.length > MOST_PICTURE_BYTES) throw new Refusal("图片不能超过10M");
      return { info: { filePath: await keepPicture(db.folder, file, thumb) } };
    },
  },
} satisfies Answers<"uploads">;
