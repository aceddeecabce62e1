export * from "./followSysCfg";
export * from "./funList";
export * from "./lookups";
export * from "./price";
export * from "./sysCfg";
export * from "./units";
