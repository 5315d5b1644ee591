import { setImmediate } from "node:timers/promises";
import type { SyncResourceType } from "#shared/sync/syncResources.ts";
import { parseRecord, recordsIn } from "#shared/values/json.ts";
import { resourceOf } from "../resources.ts";
import type { SyncLink } from "../syncLink.ts";
import { storeRecords } from "./incoming.ts";

const PRODUCTS_PER_TRANSACTION = 200;

async function pullStock(
  { db, config, logger, request, sendStatus }: SyncLink,
  changed: SyncResourceType[],
): Promise<void> {
  const params = { sync_type: "pull", last_pulled_at: config.last_stock_pulled_at };
  const answer = parseRecord(await request({ method: "GET", url: "stock-sync", params }));
  const products = recordsIn(answer?.products);
  if (products.length === 0) {
    sendStatus({ status: "initialPull" });
    return logger.info("No stock logs to pull.");
  }
  changed.push("catalog_product");
  // In slices, so that a sale need not wait for the whole catalogue.
  for (let start = 0; start < products.length; start += PRODUCTS_PER_TRANSACTION) {
    const slice = products.slice(start, start + PRODUCTS_PER_TRANSACTION);
    await db.transaction((trx) => storeRecords(trx, logger, resourceOf("catalog_product"), slice));
    // Queries alone never give the process a turn in which to hear of that sale.
    await setImmediate();
  }
  await db("app_config").where("id", 1).update({ last_stock_pulled_at: answer?.last_pulled_at });
  sendStatus({ status: "pulled" });
  logger.info("Products Stock Synced.");
}

/** Fetches the products whose stock has changed; the server owns the stock. Never fails. */
export async function stockSync(link: SyncLink): Promise<void> {
  const changed: SyncResourceType[] = [];
  link.sendStatus({ status: "started" });
  link.logger.info("Starting stock sync process...");
  try {
    await pullStock(link, changed);
  } catch (error) {
    link.logger.error("Stock sync Items Error - ", error);
  } finally {
    link.sendStatus({ status: "finished", changed });
  }
}
