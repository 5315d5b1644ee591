import { expect, test } from "vitest";
import { faultsOf, faultsOfTree } from "./check.ts";

test("no import runs against the order of the folders", () => {
  expect(faultsOfTree()).toEqual([]);
});

test.each([
  ["src/backend/db/ids.ts", 'import type {\n  Backend,\n} from "../context.ts";', "does not lie below"],
  ["src/ui/pos/feature.ts", 'const load = () => import("#ui/payments/index.ts");', "does not lie below"],
  ["src/ui/pos/index.ts", 'export * from "../vouchers/sale/bill.ts";', "use src/ui/vouchers/index.ts"],
  ["src/ui/unheardOf/feature.ts", 'import "#ui/core/bridge.ts";', "has no row"],
  ["src/ui/pos/feature.ts", 'import type { Operations } from "#backend/handlers/index.ts";', "does not reach"],
  ["src/backend/main.ts", 'import { host } from "#shell/browser/browserHost.ts";', "does not reach"],
  ["src/shared/money.ts", 'import { join } from "node:path";', "runs in the page"],
  ["src/shell/host.ts", 'import { app } from "electron";', "only the Electron host"],
])("%s may not say: %s", (file, source, reason) => {
  expect(faultsOf(file, source)).toEqual([expect.stringContaining(reason)]);
});
