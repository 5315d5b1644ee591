/*
 * Holds the real source tree to the order of the folders and to having no circles. Invented
 * imports then go through the same functions, to show that these do report what is wrong.
 */
import { expect, test } from "vitest";
import { circleOf, faultsOf, sourceTree } from "./check.ts";

test("no import runs against the order of the folders", () => {
  expect([...sourceTree()].flatMap(([file, source]) => faultsOf(file, source))).toEqual([]);
});

test("no files import each other in a circle", () => {
  // Type imports and `import()` count as well, and `#a.ts` means `src/a.ts`. The walk goes c, a, b
  // and meets a again, so c, which only leads into the circle, is cut off the answer.
  const a = ["src/a.ts", 'import type { B } from "./b.ts";'] as const;
  const b = ["src/b.ts", 'const load = () => import("#a.ts");'] as const;
  expect(circleOf(new Map([["src/c.ts", 'export * from "./a.ts";'], a, b]))).toEqual([
    "src/a.ts",
    "src/b.ts",
    "src/a.ts",
  ]);

  // The model classes name their relations, which run both ways.
  const tree = [...sourceTree()].filter(([file]) => !file.startsWith("src/backend/db/models/"));
  expect(circleOf(new Map(tree))).toEqual([]);
});

// The files need not exist, since only paths and text are compared. In the first case `db` stands
// in a higher-numbered row than `context`, so the import runs upwards.
test.each([
  ["src/backend/db/ids.ts", 'import type {\n  Backend,\n} from "../context.ts";', "does not lie below"],
  ["src/ui/pos/feature.ts", 'const load = () => import("#ui/payments/index.ts");', "does not lie below"],
  ["src/ui/pos/index.ts", 'export * from "../vouchers/sale/bill.ts";', "use src/ui/vouchers/index.ts"],
  ["src/ui/unheardOf/feature.ts", 'import "#ui/core/bridge.ts";', "has no row"],
  ["src/ui/pos/feature.ts", 'import type { Operations } from "#backend/handlers/index.ts";', "does not reach"],
  ["src/server/stock/stock.ts", 'import { syncRoute } from "../sync/epochs.ts";', "does not lie below"],
  ["src/backend/main.ts", 'import { host } from "#shell/browser/browserHost.ts";', "does not reach"],
  ["src/shared/values/money.ts", 'import { join } from "node:path";', "runs in the page"],
  ["src/shell/host.ts", 'import { app } from "electron";', "only the Electron host"],
])("%s may not say: %s", (file, source, reason) => {
  expect(faultsOf(file, source)).toEqual([expect.stringContaining(reason)]);
});
