import { otherVerbs } from "../bills/otherVerbs";

export default otherVerbs("otPayment");
