/** The server names by a colour how near the end of a shelf life is; ours can be read on white. */
const tones: Record<string, string> = { red: "var(--bad)", orange: "var(--wait)" };

export const expiryTone = (color: string) => tones[color];
