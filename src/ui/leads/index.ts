export { leadList } from "./store.ts";
