/*
 * Turns plain membership or link rows into nested records with products, members, parties, cycles
 * and bills. Related rows are fetched for the whole list at once and kept in lookup functions,
 * which the mapping steps then call in memory for each record. The exported functions differ in
 * what they hang on a membership: its first bill, all its bills, or, starting from links, the bill
 * with its membership inside.
 */
import type { Knex } from "knex";
import type {
  AddonRow,
  BillQueueRow,
  BillWithLines,
  GroupMemberRow,
  MemberRow,
  MembershipGraph,
  MembershipHolders,
  PartyAddressRow,
  PartyRow,
  PlanRow,
  ProductRow,
  SetupFeeRow,
  SubscriptionItemRow,
  SubscriptionRecord,
  SubscriptionRow,
  SubscriptionVoucherRecord,
  SubscriptionVoucherRow,
  SubscriptionWithBills,
  VoucherItemRow,
  VoucherRow,
} from "#shared/records/index.ts";
import { groupedBy, idsOf, lookUp, rowsOf } from "../frame/queries/related.ts";

// Each function reads a table once, however many records it is given.

async function childrenOf<Row>(db: Knex, table: string, column: keyof Row & string, ownerIds: (number | null)[]) {
  // The result is a function from an owner's id to that owner's rows. Callers take [0] or at(-1)
  // from it, so an owner without rows has to give an empty list.
  return groupedBy(await rowsOf<Row>(db, table, column, ownerIds), column);
}

async function lookUpParties(db: Knex, owners: { party_id: number | null }[]) {
  const ids = owners.map(({ party_id }) => party_id);
  const partyOf = await lookUp<PartyRow>(db, "party", ids);
  const addressesOf = await childrenOf<PartyAddressRow>(db, "party_address", "party_id", ids);
  // Everything has been read by now, so this function needs no await. A party that is not found is
  // passed on as it is, instead of becoming an object with nothing but addresses.
  return (id: number | null) => {
    const party = partyOf(id);
    return party && { ...party, party_addresses: addressesOf(party.id) };
  };
}

/**
 * Builds the product behind each line, together with its package and its plan, add-on or setup
 * fee. The packages can only be fetched after the products, whose parent_product names them.
 */
async function lookUpLineProducts(db: Knex, ids: number[]) {
  const products = await rowsOf<ProductRow>(db, "catalog_product", "id", ids);
  const packageOf = await lookUp<ProductRow>(
    db,
    "catalog_product",
    products.map(({ parent_product }) => parent_product),
  );
  const plansOf = await childrenOf<PlanRow>(db, "plan", "product_id", ids);
  const addonsOf = await childrenOf<AddonRow>(db, "addon", "product_id", ids);
  const feesOf = await childrenOf<SetupFeeRow>(db, "setup_fee", "product_id", ids);
  // The id in parent_product is replaced by the package's row. Of the plans, add-ons and fees only
  // the first per product is used, and null stands for none.
  const graphs = products.map((product) => ({
    ...product,
    parent_product: packageOf(product.parent_product),
    plan: plansOf(product.id)[0] ?? null,
    addon: addonsOf(product.id)[0] ?? null,
    setup_fee: feesOf(product.id)[0] ?? null,
  }));
  return groupedBy(graphs, "id");
}

async function withHolders(db: Knex, rows: SubscriptionRow[]): Promise<MembershipHolders[]> {
  const group = await rowsOf<GroupMemberRow>(db, "membership_member", "membership_id", idsOf(rows));
  const groupOf = groupedBy(group, "membership_id");
  // Direct holders and group members are fetched together, since a membership may have either. A
  // group membership's own member_id can be null.
  const memberOf = await lookUp<MemberRow>(
    db,
    "member",
    [...rows, ...group].map(({ member_id }) => member_id),
  );
  const packageOf = await lookUp<ProductRow>(
    db,
    "catalog_product",
    rows.map(({ product_id }) => product_id),
  );
  // A group row whose member is not found stays in members but adds nothing to member_objects, so
  // the two lists can differ in length and must not be matched by position.
  return rows.map((row) => ({
    ...row,
    product: packageOf(row.product_id),
    member: memberOf(row.member_id),
    members: groupOf(row.id),
    member_objects: groupOf(row.id).flatMap(({ member_id }) => memberOf(member_id) ?? []),
  }));
}

async function withGraph(db: Knex, rows: SubscriptionRow[]): Promise<MembershipGraph[]> {
  const lines = await rowsOf<SubscriptionItemRow>(db, "subscription_item", "subscription_id", idsOf(rows));
  const linesOf = groupedBy(lines, "subscription_id");
  // The lines have to be there first, because they tell which products to fetch.
  const productsOf = await lookUpLineProducts(
    db,
    lines.map(({ product_id }) => product_id),
  );
  const cyclesOf = await childrenOf<BillQueueRow>(db, "bill_queue", "subscription_id", idsOf(rows));
  const partyOf = await lookUpParties(db, rows);
  return (await withHolders(db, rows)).map((row) => ({
    ...row,
    subscription_items: linesOf(row.id).map((line) => ({ ...line, product: productsOf(line.product_id)[0] ?? null })),
    // An activation on this terminal adds a later cycle, which stands beside the old one until the next pull.
    bill_queue: cyclesOf(row.id).at(-1) ?? null,
    party: partyOf(row.party_id),
  }));
}

/** The links whose bill is there and not marked for deletion, each with that bill. */
async function withBills(db: Knex, links: SubscriptionVoucherRow[]) {
  // Bills and their lines are fetched for all links, and the selection follows in memory. A link
  // that is dropped leaves no gap, so the result may be shorter than the input.
  const ids = links.map(({ voucher_id }) => voucher_id);
  const billOf = await lookUp<VoucherRow>(db, "voucher", ids);
  const linesOf = await childrenOf<VoucherItemRow>(db, "voucher_item", "voucher_id", ids);
  return links.flatMap((link) => {
    const bill = billOf(link.voucher_id);
    if (!bill || bill.queued_for_delete) return [];
    const voucher: BillWithLines = { ...bill, voucher_items: linesOf(bill.id) };
    return [{ ...link, voucher }];
  });
}

async function lookUpBills(db: Knex, rows: SubscriptionRow[]) {
  const links = await rowsOf<SubscriptionVoucherRow>(db, "subscription_voucher", "subscription_id", idsOf(rows));
  return groupedBy(await withBills(db, links), "subscription_id");
}

/**
 * The first bill is the first that is left after the selection: if the earliest is marked for
 * deletion, the next one takes its place, and null means that none remains.
 */
export async function withFirstBill(db: Knex, rows: SubscriptionRow[]): Promise<SubscriptionRecord[]> {
  const billsOf = await lookUpBills(db, rows);
  return (await withGraph(db, rows)).map((row) => ({ ...row, subscription_voucher: billsOf(row.id)[0] ?? null }));
}

export async function withAllBills(db: Knex, rows: SubscriptionRow[]): Promise<SubscriptionWithBills[]> {
  const billsOf = await lookUpBills(db, rows);
  // Here the bill itself is the entry, not the link. Of the link only the group discount is kept,
  // laid over the bill's columns.
  return (await withGraph(db, rows)).map((row) => ({
    ...row,
    subscription_voucher: billsOf(row.id).map(({ voucher, group_discount_amount }) => ({
      ...voucher,
      group_discount_amount,
    })),
  }));
}

export async function billRecords(db: Knex, links: SubscriptionVoucherRow[]): Promise<SubscriptionVoucherRecord[]> {
  const bills = await withBills(db, links);
  // The party is the one on the bill, so it can be found even when the membership is gone.
  const partyOf = await lookUpParties(
    db,
    bills.map(({ voucher }) => voucher),
  );
  // These memberships get only their holders; lines, products and cycles are not fetched for them.
  const rows = await rowsOf<SubscriptionRow>(
    db,
    "subscription",
    "id",
    links.map(({ subscription_id }) => subscription_id),
  );
  const membershipsOf = groupedBy(await withHolders(db, rows), "id");
  return bills.map(({ voucher, ...link }) => {
    // The default applies when no membership is found. The bill is still returned, with a null
    // subscription_id in place of the id that its link holds.
    const [subscription = null] = membershipsOf(link.subscription_id);
    return {
      ...voucher,
      party: partyOf(voucher.party_id),
      subscription_id: subscription?.id ?? null,
      voucher_subscription: { ...link, subscription },
    };
  });
}
