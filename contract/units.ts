import { cut, exact, type Numeric } from "./decimal";

/** What is wrong with how many base units another unit holds. Stock counts ten-thousandths: a finer rest could never be sold. */
export function ratioFault(nums: Numeric): string | undefined {
  if (!(Number(nums) > 0)) return "换算倍数必须大于0";
  return exact(nums).eq(exact(cut(nums, 4))) ? undefined : "换算倍数最多4位小数";
}
