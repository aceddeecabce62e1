export * from "./bill";
export * from "./lines";
export * from "./openers";
export * from "./save";
export * from "./scanCart";
export * from "./source";
export * from "./tab";
