/*
 * Checks the texts that go onto printed documents: amounts in words, HSN codes and UPI payment
 * links. The inputs include nulls, decimal text and stray characters, since stored values come in
 * all these forms.
 */
import { expect, test } from "vitest";
import { formatHsn, hasHsn } from "../gst/hsn.ts";
import { currencyInWords, numberInWords } from "./amountInWords.ts";
import { isUpiId, upiPaymentLink } from "./upi.ts";

test.each([
  [null, "Zero", "Zero Rupees Only"],
  [100, "One Hundred", "One Hundred Rupees Only"],
  ["150000.00", "One Lakh Fifty Thousand", "One Lakh Fifty Thousand Rupees Only"],
  [20000028, "Two Crore Twenty Eight", "Two Crore Twenty Eight Rupees Only"],
  [12.5, "Twelve Point Five", "Twelve Rupees And Fifty Paise Only"],
  [12.05, "Twelve Point Zero Five", "Twelve Rupees And Five Paise Only"],
  [12.254, "Twelve Point Twenty Five", "Twelve Rupees And Twenty Five Paise Only"],
  [9.999, "Ten", "Ten Rupees Only"],
  [-7, "Minus Seven", "Minus Seven Rupees Only"],
])("%s in words", (amount, plain, currency) => {
  expect(numberInWords(amount)).toBe(plain);
  expect(currencyInWords(amount)).toBe(currency);
});

test("an HSN code gets back the leading zero that storage dropped", () => {
  // Only the codes of three and seven digits gain a zero here: 401 becomes 0401 and 4012000
  // becomes 04012000. The five digits of 99871 stay as they are.
  expect([401, "0401", 8302, 4012000, 99871, null, "-"].map(formatHsn)).toEqual([
    "0401",
    "0401",
    "8302",
    "04012000",
    "99871",
    "",
    "-",
  ]);
  // Zeros, dashes and blanks count as no code at all.
  expect([401, 0, "00", " - ", "", null].filter(hasHsn)).toEqual([401]);
});

test("a UPI id cannot add to the payment link", () => {
  expect(upiPaymentLink(" shop.1@okbank ")).toBe("upi://pay?pa=shop.1@okbank");
  expect(upiPaymentLink("shop@okbank&am=5")).toBe("upi://pay?pa=shop@okbank%26am%3D5");
  // "s@b" fails because each side of the @ needs at least two characters. Outer spaces are trimmed
  // for the check only, so the filter returns the id with its spaces.
  expect([" shop@okbank ", "shop@okbank&am=5", "pay shop@okbank", "s@b"].filter(isUpiId)).toEqual([" shop@okbank "]);
});
