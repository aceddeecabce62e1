import type { GoodsRow } from "@contract/replies/goods";
import type { List } from "@/components/list-screen/list";
import { basics, withRoot } from "@/components/record/kind";
import { _actionSheet, _delCfm, _opCfm, jump } from "@/trait";
import { isOne } from "@/trait/logic/goods";

const editor = "/pagesMain/goods/goods";

/** What a person may do with the goods of the list themselves. */
export const goodsManager = (list: List<GoodsRow>) => ({
  add: () => withRoot(basics.add, () => jump("nt", editor)),
  edit: ({ id }: GoodsRow) => withRoot(basics.edit, () => jump("nt", editor, { id })),
  copy: ({ id }: GoodsRow) => withRoot(basics.add, () => jump("nt", editor, { id, isCopy: 1 })),
  /** A stopped goods starts again, one in use stops; both leave the list as it is shown. */
  switchState: ({ id, productstate }: GoodsRow) =>
    withRoot(basics.edit, async () => {
      const isStopped = isOne(productstate);
      const question = isStopped ? "确定启用吗？" : "确定停用吗？";
      const params = { id, state: isStopped ? 0 : 1 };
      if (await _opCfm(question, "/goods/changeState", params, list.reload)) list.rmItemByField("id", id);
    }),
  more: async ({ id }: GoodsRow) => {
    if ((await _actionSheet(["删除"])) !== 0) return;
    withRoot(basics.del, async () => {
      if (await _delCfm("/goods/del", { id }, list.reload)) list.rmItemByField("id", id);
    });
  },
});

export type GoodsManager = ReturnType<typeof goodsManager>;
