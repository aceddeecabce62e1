import { orderVerbs } from "../bills/orderVerbs";

export default orderVerbs("bor");
