export { asAddress, fromLink, toLink, type Query, type QueryValues } from "./address";
export * from "./hooks";
export { createOnce } from "./once";
export { scrollScreen, showFirst, stayAt, topOfElement } from "./scrolling";
export { stack, type Entry } from "./stack";
export { default as ScreenStack } from "./ScreenStack.vue";
