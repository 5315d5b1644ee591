import { z } from "zod";
import { hasSoundQuantity } from "#shared/memberships/bills.ts";
import { nextBillDate } from "#shared/memberships/cycles.ts";
import { noteTerms } from "#shared/memberships/soldTerms.ts";
import { hasEnded } from "#shared/memberships/status.ts";
import type { SubscriptionItemInput } from "#shared/records/index.ts";
import type { StaffUser } from "#shared/records/staff.ts";
import { localDay, nowTimestamp, today } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Books } from "../frame/books/books.ts";
import { findLiveRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { dayField, idField, LARGEST_FIGURE } from "../frame/fields.ts";
import { invalid, notFound, Refusal } from "../frame/refusal.ts";
import { listTaxes } from "../taxes/area.ts";
import { firstBillTerms, pricedItems } from "./bills.ts";
import {
  billedCycles,
  billingOf,
  changeMembership,
  lastBilled,
  type Membership,
  soldTerms,
  startingOn,
} from "./membership.ts";

const figure = z.coerce.number().min(0).max(LARGEST_FIGURE);
const percent = figure.max(100);

const itemField = z.object({
  type: z.enum(["plan", "addon", "setup_fee"]),
  product_id: idField,
  price: figure,
  quantity: figure.positive(),
  tax_code: z.string().nullish(),
  is_tax_included: z.unknown().optional().transform(isFlagOn),
  cess_rate: percent.optional(),
  discount_type: z.enum(["rate", "amount", ""]).nullish(),
  item_discount: percent.optional(),
  item_discount_amount: figure.optional(),
});

/** The sale's payload, of which only this is read. A field that is left out keeps its value. */
export const editBody = z.object({
  subscription_items: z.array(itemField.refine(hasSoundQuantity, "Enter a whole quantity")),
  subscription_number: z.string().trim().min(1).optional(),
  start_date: dayField.optional(),
  notes: z.string().nullish(),
  future_discount: z.union([z.boolean(), z.number()]).optional(),
  trainer_id: z.union([idField, z.literal(["", 0, null])]).optional(),
  changed_fields: z.array(z.string()).optional(),
});

type SentEdit = z.infer<typeof editBody>;

interface Edit extends Omit<SentEdit, "subscription_items" | "changed_fields"> {
  subscription_items: SubscriptionItemInput[];
}

/** What the user has changed. The rest that a terminal sends may be from before another one's edit. */
function changesIn({ changed_fields: names, ...sent }: SentEdit, { subscription_items }: Membership): Edit {
  if (!names) return sent;
  const changes = Object.entries(sent).filter(([name]) => names.includes(name));
  return { subscription_items, ...Object.fromEntries(changes) };
}

function checkItems(
  { db }: Books,
  { product_id, subscription_items }: Membership,
  items: Edit["subscription_items"],
): void {
  if (items.filter(({ type }) => type === "plan").length > 1) throw invalid("Please Select a Plan");
  const taxCodes = [...listTaxes(db).map(({ code }) => code), ...subscription_items.map(({ tax_code }) => tax_code)];
  for (const item of items) {
    const product = findLiveRecord(db, "catalog_product", item.product_id)?.data;
    if (product?.sub_type !== item.type || toNumber(product.parent_product) !== product_id) throw notFound("Product");
    if (item.tax_code && !taxCodes.includes(item.tax_code)) throw notFound("Tax");
    if (toNumber(item.price) * toNumber(item.quantity) > LARGEST_FIGURE) throw invalid("The amount is too large");
  }
}

/**
 * The terms of the edited lines. Another plan of fixed length has all its bills before it, whatever has been billed. But
 * the plan of the last bill, put back before the next, goes on as it was.
 */
function notedTerms(db: Database, membership: Membership, items: Edit["subscription_items"]) {
  const { metadata, subscription_items } = membership;
  const terms = soldTerms(db, { subscription_items: items, metadata });
  const id = items.find(({ type }) => type === "plan")?.product_id ?? 0;
  const plan = terms[id]?.plan;
  if (plan && !subscription_items.some(({ product_id }) => product_id === id)) {
    const last = lastBilled(db, membership);
    const isPutBack = last?.plan && last.productIds.includes(id);
    const expires_after = plan.expires_after && plan.expires_after + billedCycles(db, membership);
    terms[id] = { ...terms[id], plan: isPutBack ? last.plan : { ...plan, expires_after } };
  }
  return noteTerms(metadata, terms);
}

/** Whoever wants to renew a membership that has run out by editing it would get no bill. */
function refuseToRenew(db: Database, { id, bill_queue }: Membership): void {
  const isPaid = db.get("SELECT 1 FROM membership_bills WHERE membership_id = ? AND is_paid", id);
  if (isPaid && hasEnded(bill_queue, today()))
    throw new Refusal(422, "membership.ended", "Please sell this membership anew.");
}

/** Another plan takes over at the next renewal. Until the first one, the start can still move. */
function rescheduled({ db }: Books, membership: Membership, edit: Edit, metadata: Row): Partial<Membership> {
  const { bill_queue: cycle } = membership;
  const sold = { subscription_items: edit.subscription_items, metadata };
  const billing = billingOf(db, sold, billedCycles(db, membership));
  const { start_date } = edit;
  if (!start_date || start_date === localDay(membership.start_date)) {
    const next = cycle && nextBillDate(cycle.cycle_end_date, billing);
    if (next && membership.status === "inactive") refuseToRenew(db, membership);
    // A date that has been set stays, even if the due days have changed since.
    return { bill_queue: cycle && { ...cycle, next_bill_date: next && (cycle.next_bill_date ?? next) } };
  }
  if (billing.billsRaised > 1) {
    throw new Refusal(422, "membership.renewed", "The start date cannot be changed after the first renewal.");
  }
  if (start_date < today()) throw invalid("The start date cannot be moved into the past.");
  refuseToRenew(db, membership);
  return startingOn(db, membership, start_date, billing);
}

/** A trainer who has left the business can stay with a member, but gets no new one. */
function assignTrainer(books: Books, { member_id }: Membership, sent: Edit["trainer_id"], staff: StaffUser[]): void {
  const member = findLiveRecord(books.db, "member", member_id)?.data;
  if (!member || sent === undefined || toNumber(sent) === toNumber(member.trainer_id)) return;
  if (sent && !staff.some(({ zentrova_id }) => zentrova_id === sent)) throw notFound("Trainer");
  books.save("member", { ...member, trainer_id: sent || null, updated_at: nowTimestamp() });
}

/** No bill that has been issued changes. */
export function editMembership(books: Books, membership: Membership, sent: SentEdit, staff: StaffUser[]): Membership {
  const { db, user } = books;
  const edit = changesIn(sent, membership);
  const {
    subscription_items: items,
    subscription_number = membership.subscription_number,
    notes = membership.notes,
  } = edit;
  checkItems(books, membership, items);
  assignTrainer(books, membership, edit.trainer_id, staff);
  const metadata = notedTerms(db, membership, items);
  const { terms, holder } = firstBillTerms(db, membership);
  return changeMembership(books, membership.id, {
    ...rescheduled(books, membership, edit, metadata),
    metadata,
    ...pricedItems(db, holder, items, terms),
    subscription_number,
    notes,
    updated_by: user.id,
    updated_at: nowTimestamp(),
    is_sample_data: 0,
    future_discount: Number(isFlagOn(edit.future_discount ?? membership.future_discount)),
  });
}
