import type { FieldsModule } from "@contract/bills";
import type { FieldCfg } from "@contract/replies/company";
import { isOn } from "@contract/sysCfg";
import { proxyRefs, ref, shallowRef } from "vue";
import { onUnload } from "@/platform/screens";
import { firstAnswer } from "./lastKnown";
import { jump } from "./navigation";
import { getInfo } from "./request";

export const isShown = ({ show }: FieldCfg) => show !== 0;
export const mustShow = (entry: FieldCfg) => entry.mustShow === 1;

export const getFieldsCfg = async (module: string) => (await getInfo("/fields_m/getCfg", { module }))?.info;

const readers = new Set<(module: string) => void>();
/** Tells the open forms that the configuration of a module has changed. */
export const fieldsCfgUpdated = (module: string) => readers.forEach((read) => read(module));

/** These show what the entry says and ask for entries in their placeholders. */
const plainForms: readonly FieldsModule[] = ["goods", "sor", "sale"];

/** The finders of one configuration; without one every field stands under its own caption. */
export function fieldsReader(module: FieldsModule, list: readonly FieldCfg[]) {
  const isPlain = plainForms.includes(module);
  const byField = new Map(list.map((entry) => [entry.field, entry]));
  const byLabel = new Map(list.map((entry) => [entry.label, entry]));

  const getFieldCfgItem = (field: string, label: string) => byField.get(field) ?? byLabel.get(label);
  const getFieldLabel = (field: string, label: string) => getFieldCfgItem(field, label)?.labelRet || label;
  return {
    getFieldShow(field: string, label: string) {
      const entry = getFieldCfgItem(field, label);
      return !entry || isShown(entry) || (!isPlain && mustShow(entry));
    },
    getFieldLabel,
    getFieldPlaceholder: (field: string, label: string, prefix = isPlain ? "请输入" : "") =>
      prefix + getFieldLabel(field, label),
  };
}

/** Captions and visibility of a form's fields, kept up to date while the form is open. */
export function useFieldsCfg(module: FieldsModule) {
  const known = firstAnswer(`fields-${module}`);
  const start = known.read();
  const reader = shallowRef(fieldsReader(module, start?.list ?? []));
  const isCanFieldsM = ref(isOn(start?.isCanFieldsM));

  /** Resolves also when nothing came: the form then starts with its own captions. */
  async function loadFieldsCfg() {
    const cfg = await getFieldsCfg(module);
    if (!cfg) return;
    known.write(cfg);
    reader.value = fieldsReader(module, cfg.list);
    isCanFieldsM.value = isOn(cfg.isCanFieldsM);
  }

  const read = (changed: string) => {
    if (changed === module) void loadFieldsCfg();
  };
  readers.add(read);
  onUnload(() => readers.delete(read));

  return proxyRefs({
    /** Whether the form offers 字段配置. */
    isCanFieldsM,
    loadFieldsCfg,
    openFieldsCfg: () => jump("nt", "/pagesBase/fields/cfg", { module }),
    getFieldShow: (field: string, label: string) => reader.value.getFieldShow(field, label),
    getFieldLabel: (field: string, label: string) => reader.value.getFieldLabel(field, label),
    getFieldPlaceholder: (field: string, label: string, prefix?: string) =>
      reader.value.getFieldPlaceholder(field, label, prefix),
  });
}

export type FieldsCfg = ReturnType<typeof useFieldsCfg>;

/** For forms that no company changes. */
export const ownCaptions: FieldsCfg = {
  isCanFieldsM: false,
  loadFieldsCfg: async () => {},
  openFieldsCfg: () => false,
  getFieldShow: () => true,
  getFieldLabel: (_, label) => label,
  getFieldPlaceholder: (_, label, prefix = "请输入") => prefix + label,
};
