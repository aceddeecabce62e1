/**
 * Works out an arithmetic formula over the sizes of a line. The text is first split into tokens;
 * sum, product and factor then descend through them by precedence, sharing the cursor `at`. A
 * failure during the descent travels upward as NaN and becomes undefined at the end.
 */
type Dimensions = Record<"length" | "width" | "height" | "weight", string | number | undefined>;

const names: Record<string, keyof Dimensions> = { 长: "length", 宽: "width", 高: "height", 重: "weight" };
/**
 * Sticky matching starts exactly at lastIndex, so an unknown character ends in a failed match
 * instead of being skipped.
 */
const TOKEN = /\s*(\d+(?:\.\d+)?|\.\d+|[长宽高重+\-*/()])/y;

function tokensOf(formula: string): string[] | undefined {
  const text = formula.trim();
  const tokens: string[] = [];
  TOKEN.lastIndex = 0;
  while (TOKEN.lastIndex < text.length) {
    const found = TOKEN.exec(text);
    if (!found) return undefined;
    tokens.push(found[1]!);
  }
  return tokens;
}

/** "长*宽/10000" with the sizes of a line; undefined when it cannot be worked out. */
export function evaluateFormula(formula: string, sizes: Dimensions): number | undefined {
  const tokens = tokensOf(formula);
  if (!tokens?.length) return undefined;
  let at = 0;

  function factor(): number {
    const token = tokens![at++];
    if (token === "-") return -factor();
    if (token === "(") {
      const inner = sum();
      return tokens![at++] === ")" ? inner : Number.NaN;
    }
    const name = names[token ?? ""];
    const value = name ? sizes[name] : token;
    // Number("") would be 0, so a blank size has to become NaN here.
    return value === undefined || value === "" ? Number.NaN : Number(value);
  }
  function product(): number {
    let value = factor();
    while (tokens![at] === "*" || tokens![at] === "/") {
      value = tokens![at++] === "*" ? value * factor() : value / factor();
    }
    return value;
  }
  function sum(): number {
    let value = product();
    while (tokens![at] === "+" || tokens![at] === "-") {
      value = tokens![at++] === "+" ? value + product() : value - product();
    }
    return value;
  }

  const result = sum();
  // Tokens left over also fail: 2长 stops with `at` at 1 of 2.
  return at === tokens.length && Number.isFinite(result) ? result : undefined;
}
