/*
 * Saves, edits, deletes and reads parties together with their addresses. A change runs in one
 * write transaction: the phone number is checked first, then the party's row is written, then its
 * addresses, and a saved or edited party is read back as it now stands. Refusals are thrown, so a
 * failed step undoes the earlier ones. Reading comes in three weights: full graphs with a balance
 * summary, packed rows for the list, and still lighter ones for the pickers.
 */
import type { Knex } from "knex";
import type { PackedRows } from "#shared/bridge/packedRows.ts";
import type {
  LightParty,
  OfferedParty,
  PartyAddressRecord,
  PartyAddressRow,
  PartyDirectory,
  PartyGraph,
  PartyRecord,
  PartyRow,
  PartyType,
} from "#shared/records/index.ts";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { listedPartyColumns } from "#shared/records/partyGraphs.ts";
import { changeColumns, changedRows } from "../../db/changedFields.ts";
import { pickColumns } from "../../db/columns.ts";
import { addRecord, deleteRecord, editOnForm } from "../../db/records.ts";
import { step, type Transaction } from "../../db/transaction.ts";
import { categoryLookup } from "../categories/categoryLookup.ts";
import { customAttributes, listingFaults } from "../frame/fieldRules.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { selectPacked } from "../frame/queries/packed.ts";
import { rowsByOwner } from "../frame/queries/related.ts";
import { listedParties, partyBalanceSummary } from "./balance.ts";
import { editableColumns, editSchema, validationSchema } from "./partyValidator.ts";

const notFoundMessage = "Party not found with the specified ID";

/**
 * The query must name the party table "p". It serves twice, once for the rows and once for the ids
 * whose addresses are wanted, and the clone keeps the ordering out of the second use. A party
 * without addresses gets an empty list.
 */
async function partyGraphs(db: Knex, parties: Knex.QueryBuilder): Promise<PartyGraph[]> {
  const rows: PartyRow[] = await parties.clone().orderBy("p.id");
  const addresses = await rowsByOwner<PartyAddressRow>(db, "party_address", "party_id", parties.select("p.id"));
  const categoryOf = await categoryLookup(db);
  return rows.map((party) =>
    Object.assign(party, { party_addresses: addresses.get(party.id) ?? [], category: categoryOf(party.category_id) }),
  );
}

async function partyGraph(db: Knex, id: number): Promise<PartyGraph> {
  const [party] = await partyGraphs(db, db("party as p").where("p.id", id));
  if (!party) throw new Refusal(notFoundMessage);
  return party;
}

/** A party may keep the number that it has, even when a counter sale gave it to another party too. */
async function checkPhoneIsFree(db: Knex, phone: string | null | undefined, ownId?: number): Promise<void> {
  // A number that is missing or only spaces belongs to nobody, so many parties may have it.
  if (!phone?.trim()) return;
  const holders: number[] = await db("party").where("phone_number", phone).pluck("id");
  // Without ownId, as for a new party, any holder is a conflict. If parties 3 and 7 share a
  // number, an edit of 7 may keep it, while an edit of 5 may not take it.
  if (holders.length > 0 && !holders.some((id) => id === ownId)) {
    throw new Error(`Party with phone number ${phone} already exists.`);
  }
}

const addressStep = {
  logAs: "Error inserting party address",
  failure: (reason: string) => `Error processing party addresses: ${reason}`,
};

/**
 * Stores the addresses that have any text; the last of them that is flagged becomes the default. One that the party has
 * already keeps its id, and in a list without ids, its place tells which it is. Answers the names of what has changed.
 */
async function replaceAddresses(tx: Transaction, party_id: number, addresses: PartyAddressRecord[]): Promise<string[]> {
  // Builds a new query at each call, since a knex builder keeps the clauses that are added to it.
  const rows = () => tx.db("party_address").where({ party_id });
  // Must be read before the rows are deleted, as nothing else tells which ids the party had.
  const ownIds: unknown[] = await rows().orderBy("id").pluck("id");
  let default_address_id: number | null = null;
  const changed = await changedRows("party_addresses", rows, async () => {
    await rows().delete();
    // Blank addresses are dropped before places are counted. With stored ids 5 and 6 and a list of
    // "" and "X" without ids, X has place 0 and keeps 5, and 6 is gone.
    for (const [index, address] of addresses.filter(({ address }) => address !== "").entries()) {
      const known = address.id ?? ownIds[index];
      // An id that is not one of this party's own is not taken over; the address gets a new one
      // instead.
      const id = ownIds.includes(known) ? Number(known) : await tx.nextId();
      const row = await pickColumns(tx.db, "party_address", { ...address, id, party_id });
      await step(tx, addressStep, () => tx.db("party_address").insert(row));
      // A later flagged address overrides an earlier one. If none is flagged, the null from above
      // stays and clears the party's default.
      if (address.status === true) default_address_id = id;
    }
  });
  // Written after the rows, so that the default points to an address that is already stored.
  return [...changed, ...(await changeColumns(tx.db, "party", party_id, { default_address_id }))];
}

export const saveParty = operation({
  schema: validationSchema,
  invalid: listingFaults("Error while saving party to db!"),
  success: "Successfully saved to db",
  failure: "Error while saving party to db!",
  logAs: "Error while creating party",
  run: (party: PartyRecord, { write }) =>
    write(async (tx) => {
      // Has to come before the insert: afterwards the new party would itself be found as a holder
      // of the number, and every save with one would be refused.
      await checkPhoneIsFree(tx.db, party.phone_number);
      const id = await addRecord(tx, "party", {
        ...party,
        custom_attributes: customAttributes(party.custom_attributes),
      });
      await replaceAddresses(tx, id, party.party_address ?? []);
      // Read inside the transaction, so the answer shows what was stored and not what was sent.
      return partyGraph(tx.db, id);
    }),
});

export const editParty = operation({
  schema: editSchema,
  success: "Successfully updated to db",
  failure: "Error while saving order to db!",
  logAs: "Unable to update party",
  run: ({ id, party_address, ...party }: Partial<PartyRecord> & { id: number }, { write }) =>
    write(async (tx) => {
      // Passing the id lets a party be saved again with the number it already holds.
      await checkPhoneIsFree(tx.db, party.phone_number, id);
      const fields = { ...party, custom_attributes: customAttributes(party.custom_attributes) };
      if (!(await editOnForm(tx, "party", id, fields, editableColumns))) throw new Refusal(notFoundMessage);
      // A list that is missing or null leaves the addresses as they are, while an empty one
      // removes them all and the default with them.
      const changed = party_address ? await replaceAddresses(tx, id, party_address) : [];
      if (changed.length > 0) await tx.queue("party", id, "add", changed);
      return partyGraph(tx.db, id);
    }),
});

export const deleteParty = operation({
  schema: idSchema,
  success: "Successfully saved to db",
  failure: "Error while saving order to db!",
  logAs: "Unable to delete party",
  run: (id: number, { write }) =>
    write(async (tx) => {
      // The first check that fails gives the reason, so a walk-in customer with vouchers is
      // refused for the vouchers. An unknown id passes all three and is refused by the deletion
      // itself.
      const refusal = (reason: string) => new Refusal(`Party ID ${id} cannot be deleted because it is ${reason}.`);
      // Rows that are waiting to be deleted count too, as nothing here filters them out.
      const isLinkedTo = (table: string) => tx.db(table).where("party_id", id).first("id");
      if (await isLinkedTo("voucher")) throw refusal("linked to voucher(s)");
      if (await isLinkedTo("payment")) throw refusal("linked to payment(s)");
      if (id === WALK_IN_PARTY_ID) throw refusal("the walk-in customer");
      if (!(await deleteRecord(tx, "party", id))) throw new Refusal(notFoundMessage);
    }),
});

const readTexts = {
  success: "Successfully retrieved party",
  failure: "Error while fetching party",
  logAs: "Unable to fetch party",
};

export const getPartyById = operation({
  ...readTexts,
  schema: idSchema,
  run: (id: number, { db }) => partyGraph(db, id),
});

/**
 * The times are text that may carry an offset, and datetime() brings them to UTC. 10:00+05:30 is
 * 04:30 and so comes before 05:00Z, though as text it would come after. The id settles ties.
 */
const oldestFirst = "datetime(p.created_at), p.id";

/** Every party with only what the list shows. */
export const getPartyRows = operation({
  ...readTexts,
  run: (_: undefined, { db }): Promise<PackedRows<LightParty>> => {
    // The PIN code is the default address's own. If there is no default, or it has no code, the
    // address with the lowest id is asked, and no further one after that.
    const rows = listedParties(db, "All")
      .select(...listedPartyColumns)
      .select(
        db.raw(`coalesce(
          (select pincode from party_address where id = p.default_address_id),
          (select pincode from party_address where party_id = p.id order by id limit 1)) as pincode`),
      )
      .orderByRaw(oldestFirst);
    return selectPacked(rows);
  },
});

/** Likewise for the pickers. A new bill waits for these, so they are lighter still. */
export const getPartyChoices = operation({
  ...readTexts,
  run: (_: undefined, { db }): Promise<PackedRows<OfferedParty>> =>
    selectPacked(listedParties(db, "All").select("id", "name", "phone_number", "type").orderByRaw(oldestFirst)),
});

export const getParty = operation({
  ...readTexts,
  // The type narrows the list and the summary alike, so the totals match the parties shown.
  // Without a filter, both get undefined.
  run: async (filter: { type?: PartyType | null } | undefined, { db }): Promise<PartyDirectory> => ({
    data: await partyGraphs(db, listedParties(db, filter?.type)),
    summary: await partyBalanceSummary(db, filter?.type),
  }),
});
