import { nanoid } from "nanoid";
import { watch } from "vue";
import { useScreen } from "@/platform/screens";
import type { LoadedHead } from "@/trait/logic/form";
import { getStorageSync, setStorageSync } from "@/trait/storage";

const KEY = "roomCheckBill";
interface Kept {
  saveKey: string;
  formData: LoadedHead["formData"];
  formDataDis: LoadedHead["formDataDis"];
}

/**
 * Warehouse, number and token of a count that is not saved yet. After a reload it is the same bill again: saved once
 * more, as a reply was lost, it is found saved.
 */
export function keepHead(bill: LoadedHead) {
  const kept = (useScreen().isRestored && getStorageSync<Kept>(KEY)) || undefined;
  const saveKey = kept?.saveKey ?? nanoid();
  watch(
    () => ({ ...bill.formData }),
    (formData) => {
      if (!formData.id) setStorageSync(KEY, { saveKey, formData, formDataDis: { ...bill.formDataDis } });
    },
  );
  return {
    saveKey,
    restore() {
      Object.assign(bill.formData, kept?.formData);
      Object.assign(bill.formDataDis, kept?.formDataDis);
    },
  };
}
