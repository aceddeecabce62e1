export * from "./followSysCfg";
export * from "./funList";
export * from "./lookups";
export * from "./price";
export * from "./rights";
export * from "./sysCfg";
export * from "./units";
