// A back end in a process of its own that pulls, sells once and is killed at the first SQL statement matching a pattern.
// Arguments: data folder, server address, pattern.
import { createBackend } from "#backend/createBackend.ts";
import { openContext } from "#backend/handlers/frame/operation.ts";
import { operations } from "#backend/handlers/index.ts";
import { createFakeShell, createRecordingLogger } from "#testing/fakes.ts";
import { saleOrder } from "#testing/vouchers.ts";

const [dataDir = "", apiUrl = "", fatalStatement = ""] = process.argv.slice(2);
const backend = createBackend({
  shell: createFakeShell(dataDir),
  logger: createRecordingLogger(),
  config: { flavor: "zentrova", track: "stable", apiUrl },
});

const { db } = await openContext(backend);
db.on(
  "query",
  ({ sql }: { sql: string }) => new RegExp(fatalStatement).test(sql) && process.kill(process.pid, "SIGKILL"),
);

await backend.sync.reconcile("startup");
await operations.api.saveSalesOrder({ saleOrder: saleOrder({ paid_amount: 400 }) }, backend);
await backend.sync.whenIdle();
process.exit(0);
