export * from "./bill";
export * from "./billList";
export * from "./lines";
export * from "./openers";
export * from "./save";
export * from "./scanCart";
export * from "./source";
export * from "./tab";
