/*
 * Pins down the sign-in rules that work without a screen: the business form's checks and payload,
 * the portal's address, token expiry and PIN hashing. The functions are called directly, with no
 * store or server.
 */
import { expect, test } from "vitest";
import { businessRules, emptyBusiness, toBusinessDetails } from "./business/businessForm.ts";
import { hashPin } from "./lock/pin.ts";
import { portalAddress } from "./portal/portalAddress.ts";
import { isTokenExpired } from "./session/token.ts";

// A null means the value is accepted. Blanks alone count as no name, a pincode may not start with
// 0, and an empty GSTIN passes while one of 16 characters does not.
test.each([
  ["business_name", "  ", "Please enter the business name"],
  ["business_address", "Mylapore", "Business address must be atleast 10 characters"],
  ["pincode", "060004", "Invalid Postal Code"],
  ["pincode", "600004", null],
  ["gstin", "", null],
  ["gstin", "33ABCDE1234F1Z5", null],
  ["gstin", "33ABCDE1234FAZ5", null],
  ["gstin", "33ABCDE1234F1Z55", "Invalid GST"],
  ["referral_code", "ABCDE2", null],
  ["referral_code", "ABCDO1", "Invalid referral code format"],
] as const)("the business form's %s %j gives %j", (field, value, message) => {
  expect(businessRules[field](value)).toBe(message);
});

test("a further business is sent without the user's name and without empty codes", () => {
  const values = { ...emptyBusiness, name: "Meena" };
  expect(toBusinessDetails(values, false)).toHaveProperty("name", "Meena");
  expect(Object.keys(toBusinessDetails(values, true)).sort()).toEqual([
    "business_address",
    "business_name",
    "city",
    "pincode",
    "state",
  ]);
});

test("no value can change the portal's query", () => {
  const visit = { code: "a+b", tenantId: 7, flavor: "zentrova" };
  // Reading the address back through `URL` shows what a receiver would see, so a stray "&" or "#"
  // would turn up as a changed or lost field.
  const queryFor = (email: string) =>
    new URL(portalAddress("http://portal/", { ...visit, user: { id: 1, name: "R & D", email } })).searchParams;
  expect(Object.fromEntries(queryFor("a&code=x#@b.in"))).toEqual({
    id: "1",
    name: "R & D",
    phone: "",
    code: "a+b",
    currentTenant: "7",
    email: "a&code=x#@b.in",
    flavor: "zentrova",
  });
  expect(queryFor("null").get("email")).toBe("");
});

test("only a token that states a past end has expired", () => {
  const token = (claims: object) => `head.${Buffer.from(JSON.stringify(claims)).toString("base64url")}.signature`;
  // The claim is in seconds and the clock in milliseconds: 100,000 ms is second 100, so 99 is past
  // and 101 is not. The odd name makes the encoded text contain "_" and "-", which plain base64
  // lacks. Tokens without a readable end count as not expired.
  const tokens = [token({ exp: 99, name: "???>>>" }), token({ exp: 101 }), token({}), "opaque", "not.*.base64"];
  expect(tokens.map((text) => isTokenExpired(text, 100_000))).toEqual([true, false, false, false, false]);
});

test("a PIN's hash is salted afresh and can be checked with its salt", async () => {
  const stored = await hashPin("1234");
  expect((await hashPin("1234")).hash).not.toBe(stored.hash);
  expect(await hashPin("1234", stored.salt)).toEqual(stored);
  expect(await hashPin("1235", stored.salt)).not.toEqual(stored);
});
