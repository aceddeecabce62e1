/*
 * Builds the staff form twice from one function, for a new user and for an existing one. The two
 * differ only in the password field, in its placeholder and in whether it must be filled. The list
 * of first roles also yields the `Role` type.
 */
import { defineKind, recordSorting } from "@/components/record/kind";
import { toMerchantChoose } from "@/trait";

/**
 * For a known user the spread of `false` adds nothing, so the password field has no `required` key
 * at all.
 */
const staff = (passwordPlace: string, isNew: boolean) =>
  defineKind({
    record: "user",
    module: "user",
    title: "职员",
    editor: "/pagesBase/user/user",
    rights: { add: "senior_add" },
    keywordPlace: "账号、名称、简拼、备注",
    sortOptions: recordSorting.slice(0, 3),
    sections: [
      {
        title: "基本信息",
        fields: [
          { field: "user", label: "账号", required: true },
          {
            field: "pwd",
            label: "密码",
            entry: "password",
            placeholder: passwordPlace,
            ...(isNew && { required: true }),
          },
          { field: "name", label: "名称", required: true },
          {
            field: "merchant",
            label: "门店",
            required: true,
            entry: "choose",
            open: toMerchantChoose,
            key: "merchantChooseRet",
            placeholder: "请选择门店",
          },
        ],
      },
    ],
    remark: true,
    rules: { user: "请输入账号" },
  });

export const user = staff("请输入密码", true);
export const knownUser = staff("留空代表不修改", false);

/** First rights of a new user. */
export const roles = [
  { role: "admin", title: "管理员", description: "拥有所有权限" },
  { role: "seller", title: "销售员", description: "可以开销售单、销售退货单、添加商品、看库存 不能看进货价" },
  {
    role: "supSeller",
    title: "超级销售员",
    description: "可以开销售单、销售退货单、进货单、添加商品、看库存 不能看进货价 ",
  },
] as const;
/**
 * Gives "admin" | "seller" | "supSeller"; without `as const` above it would widen to `string`.
 */
export type Role = (typeof roles)[number]["role"];
