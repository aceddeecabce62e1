/** The company's configuration: settings and enabled features, as `/sys_cfg/get` gives them. */
export type SysCfg = Readonly<Record<string, unknown>>;

/** Switches are 1 or "1" when on. */
export const isOn = (value: unknown) => Number(value) === 1;

/** Some functions are there unless their switch is 0 or missing. */
export const isNotOff = (value: unknown) => String(value ?? 0) !== "0";

/** Decimal places as stored; 2 while nothing is set. */
export const placesOf = (value: unknown) => Number.parseInt(String(value), 10) || 2;
