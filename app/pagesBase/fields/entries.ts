import type { FieldCfg } from "@contract/replies/company";
import { isShown, mustShow } from "@/trait";

export interface FieldEntry {
  cfg: FieldCfg;
  caption: string;
  showBool: boolean;
}

export const toEntry = (cfg: FieldCfg): FieldEntry => ({
  cfg,
  caption: cfg.labelRet || cfg.label,
  showBool: isShown(cfg),
});

/** The chosen caption travels as the label; an emptied one leaves the field its own. */
export function toCfg({ cfg, caption, showBool }: FieldEntry): Omit<FieldCfg, "labelRet"> {
  const { labelRet: _, ...kept } = cfg;
  return { ...kept, label: caption || cfg.label, show: showBool || mustShow(cfg) ? 1 : 0 };
}
