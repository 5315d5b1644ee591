/*
 * Checks how party forms are filled, turned into records and merged, with one round trip through a
 * test backend.
 */
import { expect, test } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import {
  addressFormOf,
  ledgerTypeOf,
  mergeAddresses,
  type PartyForm,
  partyFormOf,
  partyRecordOf,
  withAddress,
} from "./partyForm.ts";

// The blanks around a number are trimmed before it is matched. Digits that don't make a full
// number, such as "98400", become the name.
test.each([
  [" 9840012345 ", "", "9840012345"],
  ["7 Hills Co", "7 Hills Co", ""],
  ["98400", "98400", ""],
])("the search text %j starts a new party", (typed, name, phone_number) => {
  expect(partyFormOf(undefined, "customer", typed)).toMatchObject({ name, phone_number });
});

test("only one address is the default", () => {
  const home = { ...addressFormOf(), label: "Home", status: true };
  const shop = { ...addressFormOf(), label: "Shop" };
  // Index 1 is the end of a list of one, so the shop is appended and Home keeps its mark.
  expect(withAddress([home], 1, shop)).toEqual([home, shop]);
  expect(withAddress([home, shop], 1, { ...shop, status: true }).map(({ status }) => status)).toEqual([false, true]);
});

// The opening balance of 20.5 "toPay" is stored as -20.5 and has to come back as 20.5 with its
// side.
test("a new party keeps every field of its form, and an edit changes every one", async () => {
  const { api } = await createTestBackend();
  const typed: PartyForm = {
    name: "Asha",
    phone_number: "9840012345",
    email: "asha@shop.example",
    type: "customer",
    category_id: 5,
    gstin: "33ABCDE1234F1Z5",
    pan: "ABCDE1234F",
    opening_balance: 20.5,
    ledger_type: "toPay",
    place_of_supply: 33,
    custom_attributes: '{"route":"4"}',
    party_address: [],
  };
  const party = dataOf(await api.saveParty({ ...partyRecordOf(typed, 1), created_by: 1 }));
  expect(partyFormOf(party)).toEqual(typed);

  const emptied = { ...partyFormOf(undefined, "supplier"), name: "Asha Stores" };
  // No side is chosen here; it follows from the supplier type.
  expect(ledgerTypeOf(emptied)).toBe("toPay");
  expect(partyFormOf(dataOf(await api.editParty({ ...partyRecordOf(emptied, 1), id: party.id })))).toEqual(emptied);
});

// A typed minus decides the side by itself and must not be negated again to 5000.
test.each(["toCollect", "toPay"] as const)("a balance of -5000 is to pay, also with %s beside it", (ledger_type) => {
  const form = { ...partyFormOf(), opening_balance: -5000, ledger_type };
  expect(partyRecordOf(form, 1).opening_balance).toBe(-5000);
});

// The user edits Shop and adds Godown, while the stored list has gained Stall as its default. The
// user left the default on Home, so the stored choice wins and Home loses its mark.
test("addresses that two desks add, change, remove and choose as the default are joined", () => {
  const address = (label: string) => ({ ...addressFormOf(), label });
  const [home, shop, godown, stall] = [address("Home"), address("Shop"), address("Godown"), address("Stall")];
  const opened = [{ ...home, status: true }, shop];
  const edited = [{ ...home, status: true }, { ...shop, city: "Salem" }, godown];
  const stored = [home, shop, { ...stall, status: true }];
  const merged = mergeAddresses(opened, edited, stored);
  expect(merged.map(({ label, city, status }) => [label, city, status])).toEqual([
    ["Home", "", false],
    ["Shop", "Salem", false],
    ["Stall", "", true],
    ["Godown", "", false],
  ]);
  // With nothing changed in the store, the merge gives just what the user edited.
  expect(mergeAddresses(opened, edited, opened)).toEqual(edited);
});
