import { expect, test } from "vitest";
import { addressFormOf, partyFormOf, withAddress } from "./partyForm.ts";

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
  expect(withAddress([home], 1, shop)).toEqual([home, shop]);
  expect(withAddress([home, shop], 1, { ...shop, status: true }).map(({ status }) => status)).toEqual([false, true]);
});
