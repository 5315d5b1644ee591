/*
 * Runs tables of typed texts through the readers behind the fields: match keys, phone numbers,
 * dates, times and the choice of a list entry by its letters. The last table differs from the
 * others: it feeds its keys in one by one and hands each answer of `typeInList` to the next call.
 */
import { expect, test } from "vitest";
import { matchKey, phoneDigits, searchedText } from "#shared/values/identifiers.ts";
import { dayWhileTyping, typedDay } from "./typedDay.ts";
import { type TypedEntry, typeInList } from "./typedEntry.ts";
import { typedTime } from "./typedTime.ts";

// The second text differs in joiners, split or composed signs, blanks, case or digits of another
// script. ௰ is the Tamil sign for ten, so ௧௰ has to be read as 10.
test.each([
  ["प्याज", "प्\u200dयाज"],
  ["साड़ी", "सा\u095cी"],
  ["பொருள்", "ப\u0bc6\u0bbeருள்"],
  ["चीनी 1 किलो", "\ufeffचीनी\u00a0 १ किलो "],
  ["ab10", "AB௧௰"],
])("the name or code %j is also written %j", (text, other) => {
  expect(matchKey(other)).toBe(matchKey(text));
});

test.each([
  ["98400 00001", "9840000001"],
  ["+91 98400 00001", "9840000001"],
  ["+91-98400-00001", "9840000001"],
  ["098400 00001", "9840000001"],
  ["+९१ ९८४०० ०००\u200d०१", "9840000001"],
  // Ten digits may begin like a prefix, and others are left to the form's rule.
  ["9198400000", "9198400000"],
  ["+44 20 7946 0958", "442079460958"],
])("the phone number %j is stored as %s, and searched for so", (typed, stored) => {
  expect(phoneDigits(typed)).toBe(stored);
  // Only a number of ten digits is searched for as it is stored. "+44 20 7946 0958" is stored as
  // twelve digits, but searched for as typed.
  expect(searchedText(typed)).toBe(stored.length === 10 ? stored : typed);
});

// A year of two digits may still grow: "10/02/20" is no day while it is typed, and lies in 2020
// once finished. Digits without separators wait for the end too.
test.each([
  ["10/02/2026", "2026-02-10", "2026-02-10"],
  ["5.3.2026", "2026-03-05", "2026-03-05"],
  ["5 Mar 2026", "2026-03-05", "2026-03-05"],
  ["2026-02-10", "2026-02-10", "2026-02-10"],
  ["10/02/20", null, "2020-02-10"],
  ["5 Mar 26", null, "2026-03-05"],
  ["5-mar-2026", "2026-03-05", "2026-03-05"],
  ["05 MARCH 26", null, "2026-03-05"],
  ["५/०३/२०२६", "2026-03-05", "2026-03-05"],
  ["௧௰-௨-௨௬", null, "2026-02-10"],
  ["10022026", null, "2026-02-10"],
  ["१००२२६", null, "2026-02-10"],
  ["310226", null, null],
  ["31/02/2026", null, null],
  ["10/13/26", null, null],
  ["soon", null, null],
])("%j is the day %s while it is typed, and %s once it is finished", (text, typing, finished) => {
  expect([dayWhileTyping(text), typedDay(text)]).toEqual([typing, finished]);
});

test.each([
  ["6:15 pm", 18.25, true],
  ["6.15PM", 18.25, true],
  ["6 p", 18, true],
  ["12 am", 0, true],
  ["1815", 18.25, true],
  ["0:15", 0.25, true],
  ["6:15", 6.25, false],
  ["012", 0.2, false],
  ["20", 20, false],
])("%j is the time of %d hours, certain: %j", (text, hours, isCertain) => {
  // Hours are decimal here: 18.25 gives 1095 minutes, and the 0.2 of "012" gives 12, which is
  // 0:12.
  expect(typedTime(text)).toEqual({ minutes: hours * 60, isCertain });
});

test.each(["18:15 pm", "6:75", "183", "noon"])("%j is no time", (text) => expect(typedTime(text)).toBeNull());

const lists = {
  taxes: ["None", "GST @ 0%", "GST @ 0.25%", "GST @ 5%", "GST @ 18%", "GST @ 28%", "GST @ 28% + cess @ 12%"],
  modes: ["CASH", "CARD", "UPI"],
  ways: ["UPI", "CARD", "CASH"],
};
/**
 * The choice before the first key. A text that names no entry has to end on it again.
 */
const chosenFirst = { taxes: "GST @ 5%", modes: "UPI", ways: "CASH" };

// A repeated letter moves on: in `modes`, "c" chooses CASH and "cc" CARD. In `ways`, the first "c"
// stays on the chosen CASH, although CARD stands ahead of it.
test.each([
  ["taxes", "gst 18", "GST @ 18%", true],
  ["taxes", "18", "GST @ 18%", true],
  ["taxes", "GST@0.25%", "GST @ 0.25%", true],
  ["taxes", "gst 28", "GST @ 28%", true],
  // A part of a figure names none, and neither does one with more digits.
  ["taxes", "gst 1", "GST @ 5%", false],
  ["taxes", "gst 180", "GST @ 5%", false],
  ["taxes", "0.5", "GST @ 5%", false],
  ["taxes", "gst 12<<18", "GST @ 18%", true],
  ["modes", "ca", "CASH", true],
  ["modes", "cc", "CARD", true],
  ["modes", "upicard", "CARD", true],
  ["ways", "c", "CASH", true],
  ["ways", "cc", "CARD", true],
  ["modes", "gpay", "UPI", false],
  ["modes", "cheque", "UPI", false],
  ["modes", "cardamom", "UPI", false],
] as const)("in the list of %s, %j chooses %s", (list, keys, expected, isNamed) => {
  const entries = lists[list];
  let chosen = entries.indexOf(chosenFirst[list]);
  let typed: TypedEntry & { place?: number } = { text: "", before: -1 };
  for (const key of keys) {
    // "<" stands for Backspace, so "gst 12<<18" ends as "gst 18".
    typed = typeInList(entries, chosen, typed, key === "<" ? "Backspace" : key);
    // At -1 no entry fits, and the choice goes back to `before`, as the form does with a real
    // list.
    chosen = typed.place === -1 ? typed.before : Number(typed.place);
  }
  expect([entries[chosen], typed.place !== -1]).toEqual([expected, isNamed]);
});
