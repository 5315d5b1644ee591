/*
 * Defines two queries over the bridge: the past imports of a kind, and the queue items of one
 * import.
 */
import type { ImportKind } from "#shared/imports/kinds.ts";
import { bridge, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export const pastImports = querySlice(
  "pastImports",
  "pastImports/fetch",
  (type: ImportKind) => dataOf(bridge.ele.getPastImports({ type })),
  { logAs: "Error fetching past imports" },
);

export const importItems = querySlice(
  "importItems",
  "importItems/fetch",
  async (importQueueId: number) => {
    // An id of 0 is refused here as well as a missing one, before the bridge is called.
    if (!importQueueId) throw new Error("Import queue ID is missing");
    const { data } = await dataOf(bridge.ele.getImportQueueItems({ importQueueId }));
    // A reply whose data is not an array is read as having no items.
    return Array.isArray(data) ? data : [];
  },
  { logAs: "Error fetching import queue items", watches: [] },
);
