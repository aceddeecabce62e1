import { expect, test } from "vitest";
import { capitalAmount } from "./capitals";

test.each([
  ["0", "零元整"],
  ["127", "壹佰贰拾柒元整"],
  ["127.05", "壹佰贰拾柒元零伍分"],
  ["10.5", "壹拾元伍角整"],
  ["0.35", "叁角伍分"],
  ["1000", "壹仟元整"],
  ["10203", "壹万零贰佰零叁元整"],
  ["100005", "壹拾万零伍元整"],
  ["100000000", "壹亿元整"],
  ["1002003040.1", "壹拾亿零贰佰万叁仟零肆拾元壹角整"],
  ["-8.88", "负捌元捌角捌分"],
])("%s is %s", (amount, words) => expect(capitalAmount(amount)).toBe(words));
