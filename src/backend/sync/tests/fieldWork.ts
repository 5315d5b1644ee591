/*
 * Lets one test routine create, read and save many kinds of record through flat sets of named
 * fields. `read` gathers a record's own row, its child rows and its custom attributes into one
 * object, and `save` turns such an object back into the nested argument that the API takes. Since
 * `save` sends the whole form, a caller reads first, changes a field and passes everything on.
 * Where a total or a payment no longer agrees with its child row, `read` returns a sentence in
 * place of the number, so that a comparison fails with the reason in view.
 */
import type { Knex } from "knex";
import { parseCustomAttributes } from "#shared/customAttributes.ts";
import { without } from "#shared/values/json.ts";
import { dataOf } from "#testing/backend.ts";
import { partyForm, productForm } from "#testing/books.ts";
import type { ConnectedTerminal } from "#testing/terminal.ts";
import { orderLine, partyPayment, saleOrder } from "#testing/vouchers.ts";

export type Fields = Record<string, unknown>;

/** One kind of record as its form knows it. Every field can hold a number, as text, which tells the edits apart. */
interface Form {
  create(terminal: ConnectedTerminal): Promise<{ id: number }>;
  read(db: Knex, id: number): Promise<Fields>;
  /** Sends all fields, as they were read at the moment of the save. */
  save(terminal: ConnectedTerminal, id: number, fields: Fields): Promise<Parameters<typeof dataOf>[0]>;
}

const columns = (table: string, ...names: string[]) => ({
  read: (db: Knex, id: number): Promise<Fields> => db(table).where({ id }).first(names),
});

/**
 * The position becomes the `id` in `attributed`: shade is 0 and size is 1. Empty values drop out
 * after the numbering, so size keeps its 1 even when shade is blank.
 */
const ownFields = ["shade", "size"];

/** Joins the fields that the business has added, as the record's form does. */
const attributed = (fields: Fields) => ({
  ...without(fields, ownFields),
  custom_attributes: JSON.stringify(
    ownFields.map((name, id) => ({ id, name, value: fields[name] })).filter(({ value }) => value),
  ),
});

async function readAttributed(db: Knex, table: string, id: number, ...names: string[]): Promise<Fields> {
  const { custom_attributes, ...fields } = await db(table).where({ id }).first(names.concat("custom_attributes"));
  const values = parseCustomAttributes(custom_attributes);
  // An attribute that is not stored still gets its key, with undefined as the value, so a later
  // save leaves it out again.
  for (const name of ownFields) fields[name] = values.find((own) => own.name === name)?.value;
  return fields;
}

/**
 * `price` is no field of the bill itself: it becomes the price of the single line, from which the
 * total follows.
 */
const bill = ({ price, ...fields }: Fields, product_id?: number) =>
  saleOrder({ ...attributed(fields), items: [orderLine({ product_id, type: "service", item_price: Number(price) })] });

const address = (text: unknown) => {
  const { type: _, ...contact } = partyForm("Asha");
  return { ...contact, address: String(text) };
};

const trainingPlan = ({ title, meal }: Fields) => ({
  title: String(title),
  type: "diet" as const,
  trainer_id: 1,
  is_dynamic: true,
  plan_days: [{ day_title: "Monday", training_plan_items: [{ name: "Lunch", description: String(meal) }] }],
});

export const forms: Record<string, Form> = {
  product: {
    create: async ({ api }) => dataOf(await api.createProduct({ products: productForm("Tea", 5) })),
    // No stock is booked by a save, so repeated saves change only the fields. `attributed(fields)`
    // comes last in order to override the defaults of `productForm`.
    save: ({ api }, id, fields) =>
      api.updateProduct({ id, singleProduct: { ...productForm("Tea", 0), stock: [], ...attributed(fields) } }),
    read: (db, id) => readAttributed(db, "catalog_product", id, "name", "sale_price", "cost_price", "description"),
  },
  party: {
    create: async ({ api }) =>
      dataOf(await api.saveParty({ ...partyForm("Asha"), party_address: [address("office"), address("godown")] })),
    save: ({ api }, id, { office, godown, ...fields }) =>
      api.editParty({ id, ...attributed(fields), party_address: [address(office), address(godown)] }),
    async read(db, id) {
      // `save` sends the office first and the godown second, and the order by `id` is what tells
      // them apart here.
      const [office, godown] = await db("party_address").where("party_id", id).orderBy("id").pluck("address");
      return { ...(await readAttributed(db, "party", id, "name", "gstin", "credit_limit")), office, godown };
    },
  },
  voucher: {
    create: async ({ api }) => dataOf(await api.saveSalesOrder({ saleOrder: bill({ price: 100 }) })),
    async save({ api, db }, id, fields) {
      // The edited line names the product that the stored line has; without it the line would go
      // out with no product id.
      const [productId] = await db("voucher_item").where("voucher_id", id).pluck("product_id");
      return api.editSalesOrder({ ...bill(fields, productId), id });
    },
    async read(db, id) {
      const { grand_total: price, ...fields } = await readAttributed(db, "voucher", id, "notes", "tnc", "grand_total");
      const [line, ...others] = await db("voucher_item").where("voucher_id", id).pluck("item_price");
      // A total of 250 over a line of 100, or a second line, gives the sentence instead of a
      // price.
      return { ...fields, price: line === price && others.length === 0 ? price : "A total without its line" };
    },
  },
  member: {
    create: async ({ api }) =>
      dataOf(await api.createMember({ member: { member_name: "Ravi", mobile: "9000000001", member_id: "M1" } })),
    // An empty `plan` is sent as an empty list, which takes the assigned plan away, not as a plan
    // numbered 0.
    save: ({ api }, id, { plan, ...fields }) =>
      api.editMember({ id, member: { ...attributed(fields), training_plan_ids: plan ? [Number(plan)] : [] } }),
    async read(db, id) {
      const [plan] = await db("member_assigned_plans").where("member_id", id).orderBy("id").pluck("training_plan_id");
      return { ...(await readAttributed(db, "member", id, "member_name", "weight", "trainer_id")), plan };
    },
  },
  lead: {
    create: async ({ api }) => dataOf(await api.createEnquiry({ name: "Kiran", status: 1, lead_status: "new" })),
    save: ({ api }, id, enquiry) => api.editEnquiry({ id, enquiry }),
    ...columns("enquiry", "name", "mobile", "notes"),
  },
  trainingPlan: {
    create: async ({ api }) => dataOf(await api.createTrainingPlan(trainingPlan({ title: "Lean", meal: "Oats" }))),
    save: ({ api }, id, fields) => api.editTrainingPlan({ data: { ...trainingPlan(fields), id } }),
    async read(db, id) {
      const [meal] = await db("plan_items").join("plan_days as day", "day.id", "plan_day_id").pluck("description");
      return { ...(await db("training_plans").where({ id }).first("title")), meal };
    },
  },
  payment: {
    async create({ api }) {
      const { id } = dataOf(await api.saveSalesOrder({ saleOrder: bill({ price: 100 }) }));
      // Only 100 of the 500 settles the bill, so `amount` can be edited while the settled part
      // stays the same.
      return dataOf(await api.createPaymentParty(partyPayment(1, 500, [[id, 100]])));
    },
    async save({ api, db }, id, { amount, ...fields }) {
      // The bill is looked up because the API expects the settlement along with every edit of the
      // payment.
      const [voucherId] = await db("voucher_payment").where("payment_id", id).pluck("voucher_id");
      const payment = { ...partyPayment(1, Number(amount), [[voucherId, 100]]), status: "open" as const };
      return api.editPayment({ ...payment, ...attributed(fields), id });
    },
    async read(db, id) {
      const [settled] = await db("voucher_payment").where("payment_id", id).pluck("amount");
      const fields = await readAttributed(db, "payment", id, "reference_number", "amount");
      // A lost settlement row leaves `settled` undefined, which counts as a mismatch too.
      return settled === 100 ? fields : { ...fields, amount: "A payment without its bill" };
    },
  },
};
