import { getNextDocNumber } from "./documentNumbers.ts";
import { createIdAllocator } from "./resourceIds.ts";

export type Ids = ReturnType<typeof createIds>;

/** Record ids and document numbers. Inside a transaction, pass the transaction as the database. */
export function createIds() {
  return { ...createIdAllocator(), getNextDocNumber };
}
