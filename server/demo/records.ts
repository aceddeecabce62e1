/*
 * Enters the records that goods and bills refer to: shop, units, brands, attributes, classes,
 * partners, accounts and warehouses. `recordMaker` supplies one `make` function that saves a
 * record and returns its id, and those ids link children to parents and customers to their class
 * and salesman. Users must exist beforehand, because the shop is assigned to them. Later steps
 * look many of these records up by name, so a name changed here must be changed there too.
 */
import { pointCodes } from "../../contract/ledgers";
import type { RecordModule } from "../../contract/replies/records";
import { enter } from "../books/books";
import type { User } from "../calls/users";
import type { Db } from "../db/database";
import { makeGrades } from "../grades";
import { account } from "../modules/account";
import { attr } from "../modules/attr";
import { attribute } from "../modules/attribute";
import { brand } from "../modules/brand";
import { costtype } from "../modules/costtype";
import { customer } from "../modules/customer";
import { customerClass } from "../modules/customer_class";
import { goodsClass } from "../modules/goods_class";
import { gpType } from "../modules/gp_type";
import { merchant } from "../modules/merchant";
import { salesman } from "../modules/salesman";
import { supplier } from "../modules/supplier";
import { supplierClass } from "../modules/supplier_class";
import { unit } from "../modules/unit";
import { warehouse } from "../modules/warehouse";
import type { StoredKind } from "../records/kind";
import { recordMaker } from "../records/maker";
import { openingTime } from "./days";
import { customers, suppliers } from "./partners";

/**
 * Each key becomes a top class and the names in its list become its children.
 */
const goodsClasses = {
  季节商品: ["夏凉用品", "保暖用品"],
  家纺毛巾: ["毛巾浴巾", "床上用品"],
  收纳整理: ["收纳箱", "衣架挂钩"],
  厨房用品: ["碗碟餐具", "锅具刀具", "保鲜用品"],
  水具杯壶: ["保温杯", "玻璃杯", "水壶"],
  纸品湿巾: ["抽纸", "卷纸", "湿巾"],
  洗护清洁: ["衣物清洁", "家居清洁", "个人洗护"],
};
/**
 * An empty list makes a top class without children. Partners name their class by these texts,
 * whether top or child.
 */
const customerClasses = { 零售客户: [], 单位团购: [], 批发客户: ["超市", "便利店", "百货商行"] };
const supplierClasses = { 家纺毛巾: [], 塑料收纳: [], 杯壶厨具: [], 纸品: [], 洗护日化: [] };
const attributes = {
  香型: ["薰衣草香", "柠檬香", "茉莉香", "无香"],
  尺寸: ["小号", "中号", "大号", "特大号"],
  颜色: ["白色", "蓝色", "粉色", "灰色", "绿色"],
};

/**
 * Counts from 1 with at least three digits: index 0 with "DW" gives DW001.
 */
const code = (prefix: string, index: number) => prefix + String(index + 1).padStart(3, "0");

export function makeDemoRecords(db: Db, owner: User) {
  const make = recordMaker(db, owner);
  // Saves each parent before its children, which need its id as `pid`. The result maps parent and
  // child names alike to ids in one flat object, so a name may occur only once in a tree.
  const makeTree = <Of extends RecordModule>(kind: StoredKind<Of>, tree: Record<string, string[]>) => {
    const ids: Record<string, string> = {};
    for (const [name, below] of Object.entries(tree)) {
      const pid = make(kind, { name });
      ids[name] = pid;
      for (const child of below) ids[child] = make(kind, { name: child, pid });
    }
    return ids;
  };

  // Shared by the merchant and the main warehouse, so both show the same contact and address.
  const shop = { contacts: "陈老板", tel: "0571-88120366", add: "杭州市拱墅区祥园路28号" };
  const merchantId = make(merchant, { name: "恒兴日用百货", number: "MD001", ...shop });
  // Has no condition on purpose of reach: it links every user made so far to the shop.
  db.run("UPDATE user SET merchant = ?", Number(merchantId));

  // The position sets the number, DW001 to DW010. The goods step continues at DW011, so a unit
  // added here would collide with it.
  ["套", "条", "提", "盒", "袋", "包", "瓶", "只", "个", "箱"].forEach((name, index) =>
    make(unit, { name, number: code("DW", index) }),
  );
  ["白瓷坊", "棉语", "晨光", "洁净", "清风", "山泉", "云柔", "净衣"].forEach((name, index) =>
    make(brand, { name, number: code("PP", index) }),
  );
  for (const [name, values] of Object.entries(attributes)) {
    const pid = make(attribute, { name });
    for (const value of values) make(attr, { name: value, pid });
  }
  makeTree(goodsClass, goodsClasses);
  // Type "2" is for money going out and "1" for money coming in. The back room uses names from
  // both lists for its other payments and income.
  for (const name of ["房租水电", "员工工资", "办公用品", "车辆油费"]) make(gpType, { type: "2", name });
  for (const name of ["废纸箱回收", "场地转租", "厂家返利"]) make(gpType, { type: "1", name });
  // The dealings look up 送货运费 for the delivery cost of a sale.
  for (const name of ["上楼费", "送货运费"]) make(costtype, { type: "1", name });
  for (const name of ["装卸费", "进货运费"]) make(costtype, { type: "2", name });

  // Maps each name to its id, so the customer list can name its salesman.
  const salesmen = Object.fromEntries(["林涛", "郑伟", "陈晓燕"].map((name) => [name, make(salesman, { name })]));
  // Comes before the customers, who refer to grades by number.
  makeGrades(db);

  const classes = makeTree(customerClass, customerClasses);
  // Keyed by class name. A class that is not listed, such as 零售客户, leaves the grade undefined.
  const grades: Record<string, string> = { 超市: "1", 百货商行: "2", 便利店: "2", 单位团购: "3" };
  customers.forEach(([name, kind, seller, contacts, tel, add, begin_arrears, points], index) => {
    const links = { class: classes[kind], grade: grades[kind], salesman: salesmen[seller] };
    // Only the customer named 散客 becomes the default, which the bills then use for retail sales.
    const id = make(
      customer,
      { name, number: code("KH", index), contacts, tel, add, begin_arrears, ...links },
      { is_def: name === "散客" ? 1 : 0 },
    );
    const entry = { party: Number(id), time: openingTime(), type: pointCodes.byHand, user: owner.id, data: "期初积分" };
    // Opening points are an entry in the points book, dated before trading began. Customers with
    // zero points get no entry.
    if (points) enter(db, "points", { ...entry, amount: points });
  });

  // The returned ids are looked up by the class name in each supplier's row.
  const trades = makeTree(supplierClass, supplierClasses);
  suppliers.forEach(([name, kind, contacts, tel, add, begin_arrears], index) =>
    make(supplier, { name, number: code("GYS", index), contacts, tel, add, begin_arrears, class: trades[kind] }),
  );

  const opened = `${new Date().getFullYear()}-01-01`;
  // Opening balances are strings, like the other form amounts. The order counts: the back room
  // pays from the account with the lowest id.
  const accounts = { 支付宝: "18630.2", 微信收款: "26415.8", 工商银行: "168200", 现金: "8560" };
  Object.entries(accounts).forEach(([name, initial], index) =>
    make(
      account,
      { name, number: code("ZH", index), initial, createtime: opened },
      { is_def: name === "现金" ? 1 : 0 },
    ),
  );
  // Made before the main warehouse, so ids do not show which one is the main; other steps find
  // them by name.
  make(warehouse, { name: "二号仓库", number: "CK002", contacts: "老周", tel: "13588126677", add: "祥园路30号" });
  make(warehouse, { name: "主仓库", number: "CK001", ...shop }, { is_def: 1 });
}
