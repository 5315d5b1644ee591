import { partyForm, productForm } from "#testing/books.ts";
import type { ConnectedTerminal } from "#testing/terminal.ts";
import { orderLine, partyPayment, saleOrder } from "#testing/vouchers.ts";
import type { QueuedChange } from "../../db/changeQueue.ts";

export interface Dice {
  size: number;
  /** Marks what this step writes. */
  label: string;
  pick<Item>(list: Item[]): Item | undefined;
}

/** What the users were told was saved. */
export interface Ledger {
  /** By record id and terminal: the label that the terminal wrote last, or null for a deletion. */
  writes: Map<number, Map<ConnectedTerminal | "server" | "backup", string | null>>;
  /** The ids of what the server wrote itself, in order. */
  writtenByServer: number[];
  movements: { product_id: number; quantity: number }[];
  billedParties: Set<number>;
}

const labelColumns = { catalog_product: "name", party: "name", voucher: "notes", payment: "reference_number" };

type Table = keyof typeof labelColumns;
type Answer = { success: boolean } | undefined;
type Work = (terminal: ConnectedTerminal, dice: Dice) => Promise<Answer>;

async function liveId({ db }: ConnectedTerminal, { pick }: Dice, table: Table): Promise<number | undefined> {
  return pick<number>(await db(table).where("queued_for_delete", 0).whereNot("id", 1).orderBy("id").pluck("id"));
}

/** Work on some stored record, if there is one. */
function onSome(table: Table, work: (id: number, terminal: ConnectedTerminal, dice: Dice) => Promise<Answer>): Work {
  return async (terminal, dice) => {
    const id = await liveId(terminal, dice, table);
    return id ? work(id, terminal, dice) : undefined;
  };
}

async function order(terminal: ConnectedTerminal, dice: Dice) {
  const product_id = await liveId(terminal, dice, "catalog_product");
  // As in the form, a job's service is not sold as goods.
  const [type = "goods"] = await terminal
    .db("catalog_product")
    .where("id", product_id ?? 0)
    .pluck("type");
  return saleOrder({
    notes: dice.label,
    party: { id: (await liveId(terminal, dice, "party")) ?? 1, name: "Customer" },
    items: [orderLine({ product_id, type, product_name: dice.label, quantity: dice.size, item_price: 100 })],
    charges: dice.size % 3 ? [] : [{ charge_type: "Delivery", charge_value: dice.size }],
    paid_amount: dice.size % 2 ? 50 : 0,
    payment: { reference_number: dice.label },
  });
}

const receipt = (voucherId: number, { size, label }: Dice) => ({
  ...partyPayment(1, 10 * size, [[voucherId, 10 * size]]),
  reference_number: label,
});

const work: Record<string, Work> = {
  addProduct: ({ api }, { label, size }) => api.createProduct({ products: productForm(label, size) }),
  editProduct: onSome("catalog_product", (id, { api }, { label, size }) =>
    api.updateProduct({ id, singleProduct: productForm(label, size) }),
  ),
  deleteProduct: onSome("catalog_product", (id, { api }) => api.deleteProduct(id)),
  addParty: ({ api }, { label }) => api.saveParty(partyForm(label)),
  editParty: onSome("party", (id, { api }, { label }) => api.editParty({ id, name: label })),
  deleteParty: onSome("party", (id, { api }) => api.deleteParty(id)),
  sell: async (terminal, dice) => terminal.api.saveSalesOrder({ saleOrder: await order(terminal, dice) }),
  editSale: onSome("voucher", async (id, terminal, dice) =>
    terminal.api.editSalesOrder({ ...(await order(terminal, dice)), id }),
  ),
  deleteSale: onSome("voucher", (id, { api }) => api.deleteSalesOrder(id)),
  payOnVoucher: onSome("voucher", (id, { api }, { label, size }) =>
    api.createPayment({ id, paid_amount: size, reference_number: label }),
  ),
  payAsParty: onSome("voucher", (id, { api }, dice) => api.createPaymentParty(receipt(id, dice))),
  editPayment: onSome("payment", async (id, terminal, dice) => {
    const voucherId = await liveId(terminal, dice, "voucher");
    return voucherId ? terminal.api.editPayment({ ...receipt(voucherId, dice), id }) : undefined;
  }),
  deletePayment: onSome("payment", (id, { api }) => api.deletePayment(id)),
};

/** Notes each change that the work commits, as it stands at the moment of the commit. */
function noted(name: string, run: Work) {
  return async (terminal: ConnectedTerminal, dice: Dice, { writes, movements, billedParties }: Ledger) => {
    const { db, backend } = terminal;
    const notes: Promise<void>[] = [];
    const note = async ({ type, id, operation }: QueuedChange) => {
      const [label] = await db(type)
        .where({ id })
        .pluck(labelColumns[type as Table]);
      writes.set(id, (writes.get(id) ?? new Map()).set(terminal, operation === "delete" ? null : label));
      if (type === "voucher") billedParties.add((await db(type).where({ id }).first()).party_id);
      if (name === "addProduct" || name === "editProduct") movements.push({ product_id: id, quantity: dice.size });
    };
    const onQueued = (changes: QueuedChange[]) => notes.push(...changes.map(note));
    backend.events.prependListener("queued", onQueued);
    // A refusal is fine: a pull may have taken the record away, or the party has bills.
    await run(terminal, dice);
    backend.events.off("queued", onQueued);
    await Promise.all(notes);
  };
}

export const shopWork = Object.fromEntries(Object.entries(work).map(([name, run]) => [name, noted(name, run)]));
