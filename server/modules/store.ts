import { moneyBillVerbs } from "../bills/moneyVerbs";

export default moneyBillVerbs("store");
