/*
 * Compares saving the same kind of invoice on an empty and on a large business. Each business gets
 * a saver that keeps its own list of times, and the two run in turn, one save at a time; the
 * percentiles are taken after the last turn.
 */
import type { ProductRow } from "#shared/records/index.ts";
import { type Bench, withBackend } from "../support/backend.ts";
import type { Row } from "../support/figures.ts";
import { paidInvoice } from "../support/invoices.ts";
import { elapsed, percentile } from "../support/timing.ts";

const WARM_UP = 30;
const SAVES = 400;

/**
 * The stride is a prime, so no item comes twice within `items.length` turns unless the length is a
 * multiple of 7919. With 1000 items, turns 0, 1 and 2 take items 0, 919 and 838.
 */
const spread = <Item>(items: Item[], turn: number) => items[(turn * 7919) % items.length] as Item;

/** Each invoice has other products and another party, and is pushed before the next is made. */
function invoiceSaver({ backend, sqlite, call }: Bench) {
  const products = sqlite.prepare<[], ProductRow>("select * from catalog_product").all();
  const parties = sqlite.prepare<[], { id: number; name: string }>("select id, name from party").all();
  const times: number[] = [];

  async function save(turn: number): Promise<void> {
    const sold = Array.from({ length: 10 }, (_, line) => spread(products, turn * 10 + line));
    const saleOrder = paidInvoice(turn, spread(parties, turn), sold);
    const time = await elapsed(() => call("saveSalesOrder", { saleOrder }));
    // The first 30 turns are saved like the others but not counted, which leaves 400 times.
    if (turn >= WARM_UP) times.push(time);
    await backend.sync.whenIdle();
  }
  return { times, save };
}

/** The two businesses take turns, so that whatever else the machine does weighs on both. */
export const save: Row = (report) =>
  withBackend("empty", (emptyBench) =>
    withBackend("large", async (largeBench) => {
      const [empty, large] = [invoiceSaver(emptyBench), invoiceSaver(largeBench)];
      for (let turn = 0; turn < WARM_UP + SAVES; turn++) {
        await empty.save(turn);
        await large.save(turn);
      }
      const [onEmpty, onLarge] = [percentile(empty.times, 95), percentile(large.times, 95)];
      report({ name: "Save a ten-line invoice with its payment, p95", value: onLarge, goal: 10 });
      report({ name: "The same, median", value: percentile(large.times, 50) });
      report({ name: "The same on an empty business, p95", value: onEmpty });
      report({ name: "Large against empty", value: onLarge / onEmpty, unit: "times", goal: 1.5 });
    }),
  );
