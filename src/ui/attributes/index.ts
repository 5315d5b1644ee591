export { CustomAttributeFields } from "./CustomAttributeFields.tsx";
export { useAttributeDefinitions } from "./store.ts";
