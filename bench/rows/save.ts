import type { ProductRow } from "#shared/records/index.ts";
import type { Size } from "../business/generate.ts";
import { withBackend } from "../support/backend.ts";
import type { Row } from "../support/figures.ts";
import { paidInvoice } from "../support/invoices.ts";
import { elapsed, percentile, samples } from "../support/timing.ts";

const WARM_UP = 30;
const SAVES = 300;

/** Each invoice has other products and another party, and is pushed before the next is made. */
function timeSaves(size: Size): Promise<number[]> {
  return withBackend(size, async ({ backend, sqlite, call }) => {
    const products = sqlite.prepare<[], ProductRow>("select * from catalog_product").all();
    const parties = sqlite.prepare<[], { id: number; name: string }>("select id, name from party").all();
    const spread = <Item>(items: Item[], turn: number) => items[(turn * 7919) % items.length] as Item;

    const times = await samples(WARM_UP + SAVES, async (turn) => {
      const sold = Array.from({ length: 10 }, (_, line) => spread(products, turn * 10 + line));
      const saleOrder = paidInvoice(turn, spread(parties, turn), sold);
      const time = await elapsed(() => call("saveSalesOrder", { saleOrder }));
      await backend.sync.whenIdle();
      return time;
    });
    return times.slice(WARM_UP);
  });
}

export const save: Row = async (report) => {
  const empty = await timeSaves("empty");
  const large = await timeSaves("large");
  const [onEmpty, onLarge] = [percentile(empty, 95), percentile(large, 95)];
  report({ name: "Save a ten-line invoice with its payment, p95", value: onLarge, goal: 20 });
  report({ name: "The same, median", value: percentile(large, 50) });
  report({ name: "The same on an empty business, p95", value: onEmpty });
  report({ name: "Large against empty", value: onLarge / onEmpty, unit: "times", goal: 1.5 });
};
