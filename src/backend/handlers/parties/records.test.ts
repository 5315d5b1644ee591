/*
 * Runs the party operations against a backend made afresh in each test, and checks both their
 * answers and what they leave in the database, above all in the sync queue. The two builders give
 * records that pass validation, and a test overrides only what it is about. Several tests count on
 * party 1, the walk-in customer, being there from the start.
 */
import { expect, test } from "vitest";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { PartyRecord } from "#shared/records/index.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";

/**
 * The rules require both authors on a party and on its addresses alike, so both builders spread
 * these.
 */
const authors = { created_by: 1, updated_by: 1 };

/**
 * The phone number is fixed, so a test that saves a second party must give it another number or a
 * blank one.
 */
const party = (fields: Partial<PartyRecord> = {}): PartyRecord => ({
  name: "Asha",
  phone_number: "9876543210",
  type: "customer",
  ...authors,
  ...fields,
});

/**
 * Name and phone are blank but present, as the rules ask for the keys. The status is the flag that
 * makes an address the default.
 */
const address = (address: string, status = false) => ({ name: "", phone_number: "", address, status, ...authors });

test("a party is stored and queued with its addresses, the last flagged one as default", async () => {
  const { api, db } = await createTestBackend();
  // All three are flagged, but the blank one is dropped before the flags are read, so B and not
  // the last entry becomes the default.
  const party_address = [address("A", true), address("B", true), address("", true)];
  const created_at = "2026-12-01T10:00:00+05:30";
  const saved = dataOf(
    await api.saveParty(party({ party_address, ledger_type: "toPay", custom_attributes: "", created_at })),
  );

  // The blank attributes are stored as an empty object, and the creation time keeps the offset it
  // was sent with.
  expect(saved).toMatchObject({
    custom_attributes: "{}",
    created_at,
    party_addresses: [{ address: "A" }, { address: "B" }],
  });
  expect(saved.default_address_id).toBe(saved.party_addresses[1]?.id);
  // The party has a single entry, and its addresses have none of their own.
  expect(await db("sync_queue")).toMatchObject([{ resource_type: "party", resource_id: saved.id, operation: "add" }]);

  // The edit schema lets these extra fields through, but queued_for_delete and reward_points are
  // no editable columns and must stay as they were. The copy holds party_addresses, not
  // party_address, so the edit leaves the addresses alone.
  const tampered = { ...saved, name: "Asha R", queued_for_delete: 1, reward_points: 900, metadata: null };
  const renamed = dataOf(
    await api.editParty({ ...tampered, ...authors, created_at, updated_at: created_at, is_same_as_billing: true }),
  );
  expect(renamed).toMatchObject({
    name: "Asha R",
    queued_for_delete: 0,
    reward_points: null,
    party_addresses: saved.party_addresses,
  });

  // A list that is sent replaces the stored one. C is not flagged, so the default is cleared as
  // well.
  const moved = dataOf(await api.editParty({ id: saved.id, party_address: [address("C")] }));
  expect(moved).toMatchObject({ default_address_id: null, party_addresses: [{ address: "C" }] });
});

test("every fault of a record is reported at once", async () => {
  const { api } = await createTestBackend();
  // Eleven digits, a domain without a dot and an empty amount break one rule each, so three faults
  // must come back.
  const answer = await api.saveParty(party({ phone_number: "98765432101", email: "asha@shop", opening_balance: "" }));
  expect(answer).toMatchObject({
    success: false,
    message: "Error while saving party to db!",
    data: [
      { message: "Phone number must be at most 10 characters long", type: "string.max" },
      { message: "Email must be a valid email address" },
      { message: "bance must be a number", path: ["opening_balance"] },
    ],
  });
});

test("a phone number belongs to one party, but any number of them may have none", async () => {
  const { api } = await createTestBackend();
  dataOf(await api.saveParty(party()));
  // A blank or null number skips the check for other holders, so repeating it is no conflict.
  for (const phone_number of ["", "", null]) dataOf(await api.saveParty(party({ phone_number })));

  const taken = { success: false, data: "Party with phone number 9876543210 already exists." };
  expect(await api.saveParty(party())).toMatchObject(taken);
  // Party 1 does not hold this number itself, so its edit is refused like a new party's save.
  expect(await api.editParty({ id: 1, phone_number: "9876543210" })).toMatchObject(taken);
});

test("an edit whose address cannot be stored changes nothing", async () => {
  const { api, db } = await createTestBackend();
  const saved = dataOf(await api.saveParty(party({ party_address: [address("A", true)] })));
  // The trigger fails the insert of an address, which comes after the new name is written and the
  // old address deleted. Both must be rolled back.
  await db.raw("create trigger full before insert on party_address begin select raise(fail, 'disk full'); end");

  expect(await api.editParty({ id: saved.id, name: "B", party_address: [address("B")] })).toMatchObject({
    success: false,
  });
  expect(dataOf(await api.getParty()).data).toContainEqual(saved);
});

test("only a party without vouchers or payments is deleted, and no later edit cancels that", async () => {
  const { api, db } = await createTestBackend();
  // Inserted straight into the table, so nothing is queued for them and the queue later shows only
  // the deletion.
  await db("party").insert([2, 3, 4].map((id) => ({ id, name: `Party ${id}` })));
  await db("voucher").insert({ type: "quote", party_id: 2 });
  await db("payment").insert({ type: "payment_in", party_id: 3, amount: 5 });

  // Promise.all keeps the order of the ids, so each message can be matched to its party: 404
  // exists nowhere, and 4 is the only one free to go.
  const answers = await Promise.all([1, 2, 3, 404, 4].map((id) => api.deleteParty(id)));
  expect(answers.map(({ message }) => message)).toEqual([
    "Party ID 1 cannot be deleted because it is the walk-in customer.",
    "Party ID 2 cannot be deleted because it is linked to voucher(s).",
    "Party ID 3 cannot be deleted because it is linked to payment(s).",
    "Party not found with the specified ID",
    "Successfully saved to db",
  ]);
  // The refused edit must leave the queued deletion as the only entry.
  expect(await api.editParty({ id: 4, name: "Back" })).toMatchObject({ success: false });
  expect(await db("sync_queue")).toMatchObject([{ resource_id: 4, operation: "delete" }]);
  expect(dataOf(await api.getParty()).data.map(({ id }) => id)).toEqual([1, 2, 3]);
});

test("every change of a note is queued, whatever the state of its party", async () => {
  const { api, db } = await createTestBackend();
  const note = { notes: "Pays on Fridays", created_by: 1 };
  expect(await api.addPartyNote({ ...note, party_id: 404 })).toEqual({
    success: false,
    message: "Party not found locally",
  });
  // No terminal was sent, so the number in the answer was filled in on the way.
  const { id: noteId, terminal_number } = dataOf(await api.addPartyNote({ ...note, party_id: 1 }));
  expect(terminal_number).toBe("101");

  // Empties the queue so that what follows shows only the entry of the update.
  await db("sync_queue").delete();
  await api.updatePartyNote({ noteId, notes: "Pays on Mondays", updated_by: 2 });
  expect(dataOf(await api.getPartyNotes({ party_id: 1 }))).toMatchObject([{ notes: "Pays on Mondays", updated_by: 2 }]);
  expect(await db("sync_queue").pluck("operation")).toEqual(["add"]);

  expect(await api.deletePartyNote({ noteId })).toEqual({ success: true });
  expect(dataOf(await api.getPartyNotes({ party_id: 1 }))).toEqual([]);
  // The deletion has taken the place of the update's entry; the two do not stand side by side.
  expect(await db("sync_queue").pluck("operation")).toEqual(["delete"]);
  // A missing note makes an update reject, where a second deletion would answer with success
  // false.
  await expect(api.updatePartyNote({ noteId, notes: "", updated_by: 2 })).rejects.toThrow("Note not found");
});

test("a light row has the default address's PIN code, else the first one's", async () => {
  const { api } = await createTestBackend();
  const addresses = (secondIsDefault: boolean) => [
    { ...address("A"), pincode: "600001" },
    { ...address("B", secondIsDefault), pincode: "600002" },
  ];
  dataOf(await api.saveParty(party({ party_address: addresses(true) })));
  dataOf(await api.saveParty(party({ phone_number: "9876543211", party_address: addresses(false) })));
  // The walk-in customer has no address and so no PIN code. The next party has B as its default,
  // giving 600002; the last has no default and falls back to A, giving 600001.
  expect(unpackRows(dataOf(await api.getPartyRows())).map((row) => row.pincode)).toEqual([null, "600002", "600001"]);
});
