import { isResourceId } from "#shared/sync/resourceIds.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { Transaction } from "../../db/transaction.ts";

export interface OrderParty {
  /** Left out for a customer who was typed in at the counter. */
  id?: number | string | null;
  name?: string | null;
  phone_number?: string | null;
}

/** The party that a typed customer is already: a number belongs to one party, a customer first. */
async function partyWithNumber(tx: Transaction, phone: string | null | undefined): Promise<number | undefined> {
  if (!phone?.trim()) return undefined;
  const holders = tx.db("party").where({ phone_number: phone.trim(), queued_for_delete: 0 });
  return (await holders.orderByRaw("type = 'customer' desc, id").first<{ id: number } | undefined>("id"))?.id;
}

/** The id of a voucher's party. A party that is not stored yet is created as a customer, and queued. */
export async function createPartyForPosOrder(tx: Transaction, party: OrderParty, createdBy = 1): Promise<number> {
  const stored = party.id ? await tx.db("party").where("id", party.id).first<{ id: number } | undefined>("id") : null;
  if (stored) return stored.id;
  if (!party.name?.trim() && !party.phone_number?.trim()) throw new Error("Error! Unable to process Party for order !");
  const known = await partyWithNumber(tx, party.phone_number);
  if (known) return known;

  // Another terminal may have deleted the party meanwhile. By its id, the server brings it back as it was.
  const id = isResourceId(Number(party.id)) ? Number(party.id) : await tx.nextId();
  const now = nowTimestamp();
  await tx.db("party").insert({
    id,
    name: party.name?.normalize(),
    phone_number: party.phone_number,
    type: "customer",
    created_by: createdBy,
    created_at: now,
    updated_at: now,
  });
  await tx.queue("party", id, "add", []);
  return id;
}
