/*
 * Describes a tool by its name, its icon and what it runs.
 */
import type { IconName } from "../app-icon/icons";

export interface Tool {
  name: string;
  icon: IconName;
  run: () => void;
}
