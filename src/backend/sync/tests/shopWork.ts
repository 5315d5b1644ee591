/*
 * Acts as the users of a shop: each entry of `shopWork` does one step at a terminal through its
 * API, with the sizes, labels and picks that a `Dice` supplies. The steps stand in `work`, and
 * `noted` wraps each so that the changes it queues are entered in the `Ledger`. A step's label
 * goes into the column that `labelColumns` names, so a stored version can later be traced to the
 * step that wrote it. The ledger follows what was really committed, not what was asked for, as a
 * step may be refused or find nothing to work on.
 */
import { expect } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { partyForm, productForm } from "#testing/books.ts";
import type { ConnectedTerminal } from "#testing/terminal.ts";
import { orderLine, partyPayment, saleOrder } from "#testing/vouchers.ts";
import type { QueuedChange } from "../../db/changeQueue.ts";
import { getCurrentTenantDbPath } from "../../db/tenants.ts";
import { labelColumns } from "./tillEvents.ts";

export interface Dice {
  step: number;
  /**
   * Serves as quantity, as amount and as the switch for charges and payment in an order.
   */
  size: number;
  /** Marks what this step writes. */
  label: string;
  /**
   * Undefined means that there was nothing to pick, and the step is then left out.
   */
  pick<Item>(list: Item[]): Item | undefined;
}

/** What the users were told was saved. */
export interface Ledger {
  /** By record id and database: the labels that were written there, the last one last, with null for a deletion. */
  writes: Map<number, Map<string, (string | null)[]>>;
  movements: { product_id: number; quantity: number; label: string }[];
  billedParties: Set<number>;
}

/**
 * Appends to the list of this database: a write labelled "a" and then a deletion leave ["a",
 * null]. Lists of other databases for the same id stay apart.
 */
function noteWrite({ writes }: Ledger, id: number, author: string, label: string | null): void {
  const byAuthor = writes.get(id) ?? new Map<string, (string | null)[]>();
  writes.set(id, byAuthor.set(author, [...(byAuthor.get(author) ?? []), label]));
}

/** A second record with the id of another would take its place. */
export function noteNew(ledger: Ledger, id: number, author: string, label: string): void {
  // Looks the id up without regard to the database, so two terminals that give out the same id
  // fail here too.
  expect(ledger.writes.get(id), `A new record with the id of another: ${id}`).toBeUndefined();
  noteWrite(ledger, id, author, label);
}

type Table = Exclude<keyof typeof labelColumns, "subscription">;
type Answer = { success: boolean } | undefined;
type Work = (terminal: ConnectedTerminal, dice: Dice) => Promise<Answer>;

/**
 * Leaves out what is waiting to be deleted, and the record with id 1, which `order` falls back on
 * as its party. Sorting makes a pick depend on the records and not on the order in which the
 * database returns them.
 */
async function liveId({ db }: ConnectedTerminal, { pick }: Dice, table: Table): Promise<number | undefined> {
  return pick<number>(await db(table).where("queued_for_delete", 0).whereNot("id", 1).orderBy("id").pluck("id"));
}

/** Work on some stored record, if there is one. */
function onSome(table: Table, work: (id: number, terminal: ConnectedTerminal, dice: Dice) => Promise<Answer>): Work {
  return async (terminal, dice) => {
    // Chosen when the step runs, since the records change from step to step.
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
  // The size decides the shape of the bill: 3 gives a charge of 3 and 50 paid, 5 no charge and 50
  // paid, 6 a charge of 6 and nothing paid. Without a product, the lookup above finds no row for
  // id 0 and the type stays "goods".
  return saleOrder({
    notes: dice.label,
    party: { id: (await liveId(terminal, dice, "party")) ?? 1, name: "Customer" },
    items: [orderLine({ product_id, type, product_name: dice.label, quantity: dice.size, item_price: 100 })],
    charges: dice.size % 3 ? [] : [{ charge_type: "Delivery", charge_value: dice.size }],
    paid_amount: dice.size % 2 ? 50 : 0,
    payment: { reference_number: dice.label },
  });
}

/**
 * The label goes into the remarks of each stock movement too, so that movements can be followed
 * apart from the product's name.
 */
function stocked(label: string, quantity: number) {
  const form = productForm(label, quantity);
  return { ...form, stock: form.stock?.map((movement) => ({ ...movement, remarks: label })) };
}

/**
 * The whole amount is put on the one voucher: size 4 pays 40 and allots 40.
 */
const receipt = (voucherId: number, { size, label }: Dice) => ({
  ...partyPayment(1, 10 * size, [[voucherId, 10 * size]]),
  reference_number: label,
});

/**
 * The names carry meaning: `noted` takes add, sell and pay at the start as steps that create a
 * record, and looks for the two product steps by their full names.
 */
const work: Record<string, Work> = {
  addProduct: ({ api }, { label, size }) => api.createProduct({ products: stocked(label, size) }),
  editProduct: onSome("catalog_product", (id, { api }, { label, size }) =>
    api.updateProduct({ id, singleProduct: stocked(label, size) }),
  ),
  deleteProduct: onSome("catalog_product", (id, { api }) => api.deleteProduct(id)),
  addParty: ({ api }, { label }) => api.saveParty(partyForm(label)),
  editParty: onSome("party", (id, { api }, { label }) => api.editParty({ id, name: label })),
  deleteParty: onSome("party", (id, { api }) => api.deleteParty(id)),
  async sell(terminal, dice) {
    const voucher_number = dataOf(await terminal.api.getDocNumber({ resource: "sales_invoice" }));
    return terminal.api.saveSalesOrder({ saleOrder: { ...(await order(terminal, dice)), voucher_number } });
  },
  editSale: onSome("voucher", async (id, terminal, dice) => {
    // An edit sends the voucher's present number along, so that the bill keeps it.
    const [voucher_number] = await terminal.db("voucher").where({ id }).pluck("voucher_number");
    return terminal.api.editSalesOrder({ ...(await order(terminal, dice)), voucher_number, id });
  }),
  deleteSale: onSome("voucher", (id, { api }) => api.deleteSalesOrder(id)),
  payOnVoucher: onSome("voucher", (id, { api }, { label, size }) =>
    api.createPayment({ id, paid_amount: size, reference_number: label }),
  ),
  payAsParty: onSome("voucher", (id, { api }, dice) => api.createPaymentParty(receipt(id, dice))),
  editPayment: onSome("payment", async (id, terminal, dice) => {
    // Picked afresh, so an edit can move the payment to another voucher.
    const voucherId = await liveId(terminal, dice, "voucher");
    return voucherId ? terminal.api.editPayment({ ...receipt(voucherId, dice), id }) : undefined;
  }),
  deletePayment: onSome("payment", (id, { api }) => api.deletePayment(id)),
};

/** Notes each change that the work commits, as it stands at the moment of the commit. */
function noted(name: string, run: Work) {
  return async (terminal: ConnectedTerminal, dice: Dice, ledger: Ledger) => {
    const { db, backend, dataDir } = terminal;
    // Read before the step runs, so that its changes are booked under the database that is open
    // now.
    const author = String(getCurrentTenantDbPath(dataDir));
    const notes: Promise<void>[] = [];
    const note = async ({ type, id, operation }: QueuedChange) => {
      const [label] = await db(type)
        .where({ id })
        .pluck(labelColumns[type as Table]);
      // A creating step can also change older records, as a payment does with its voucher. Those
      // still bear an earlier label, so they are noted as a further write and not as a new id.
      const isNew = /^(add|sell|pay)/.test(name) && label === dice.label;
      (isNew ? noteNew : noteWrite)(ledger, id, author, operation === "delete" ? null : label);
      if (type === "voucher") ledger.billedParties.add((await db(type).where({ id }).first()).party_id);
      if (name === "addProduct" || name === "editProduct")
        ledger.movements.push({ product_id: id, quantity: dice.size, label: dice.label });
    };
    const onQueued = (changes: QueuedChange[]) => notes.push(...changes.map(note));
    // Put ahead of the other listeners, so that the label is asked for before they act on the
    // change.
    backend.events.prependListener("queued", onQueued);
    // A refusal is fine: a pull may have taken the record away, or the party has bills.
    await run(terminal, dice);
    // Taken off before the next step, or that step's changes would be noted twice.
    backend.events.off("queued", onQueued);
    // A repeated id makes its note fail, and the failure comes out here.
    await Promise.all(notes);
  };
}

export const shopWork = Object.fromEntries(Object.entries(work).map(([name, run]) => [name, noted(name, run)]));
