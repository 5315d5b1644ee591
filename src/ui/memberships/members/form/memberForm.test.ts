/*
 * Checks the member form's rules and conversions as plain functions, without drawing a form. The
 * expected faults are the English texts themselves, so the tests rely on `translate` giving those
 * back.
 */
import { expect, test } from "vitest";
import { autoFilled, memberFormOf, memberRules } from "./memberForm.ts";

/**
 * The trailing space is deliberate: this number equals the twin's only after trimming. Editing
 * this member with that number passes although the twin has it too.
 */
const asha = { id: 1, mobile: "9876543210 " };
const twin = { id: 2, mobile: "9876543210" };
const ravi = { id: 3, mobile: "9000000003" };

test.each([
  ["987654321", undefined, "Mobile number must be 10 digits"],
  ["9876543210", undefined, "Phone number already exists"],
  ["9876543210", ravi, "Phone number already exists"],
  ["9876543210", asha, null],
  ["9000000009", undefined, null],
])("the mobile number %s, for %o: %s", (mobile, edited, fault) => {
  expect(memberRules([asha, twin, ravi], edited).mobile(mobile)).toBe(fault);
});

test("an age may be left out, and lies between 1 and 120", () => {
  // Zero is tried as text and as a number, since the field can hold either.
  expect(["", "0", 0, "1", "120", "121"].map((age) => memberRules([]).age(age) === null)).toEqual([
    true,
    false,
    false,
    true,
    true,
    false,
  ]);
});

test("an edited member without a gender gets none", () => {
  // A missing gender must become null; undefined would fail here.
  expect(memberFormOf({ member_name: "Asha" }).gender).toBeNull();
});

test("only ten digits from a search are a mobile number", () => {
  expect([" 9876543210 ", "98765"].map((text) => autoFilled(text))).toEqual([
    { mobile: "9876543210" },
    { member_name: "98765" },
  ]);
});
