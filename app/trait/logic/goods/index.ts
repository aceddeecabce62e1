export * from "./figures";
export * from "./formula";
export * from "./lineFields";
export * from "./prices";
export * from "./row";
export * from "./rowButton";
export * from "./rules";
export * from "./selection";
