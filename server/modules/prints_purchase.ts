/*
 * Offers the receipt verbs, set to purchases.
 */
import { receiptVerbs } from "../receipts/verbs";

export default receiptVerbs("purchase");
