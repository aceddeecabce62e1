/*
 * Offers the debt verbs, set to the supplier side.
 */
import { debtVerbs } from "../debts/verbs";

export default debtVerbs("supplier");
