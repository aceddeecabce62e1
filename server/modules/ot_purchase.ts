import { goodsBillVerbs } from "../bills/goodsVerbs";

export default goodsBillVerbs("otPurchase");
