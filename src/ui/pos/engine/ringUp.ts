import type { CartItem } from "#shared/gst/voucherLine.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { addItem, type BillRules } from "#ui/vouchers/index.ts";
import { changeBill } from "./bills.ts";
import type { Counter } from "./counterSlice.ts";
import { activeTab, changeTab } from "./tabs.ts";

const sizesIn = (text: string): string[] => text.match(/\d+(?:[./]\d+)?/g) ?? [];

/** Whether goods have no other size than was typed. What was typed besides may be a quantity or a serial number. */
function isOfSize(typed: string, name: string): boolean {
  const [wanted, own] = [sizesIn(typed), sizesIn(name)];
  const others = wanted.filter((size) => !own.includes(size));
  const isOwn = own.every((size) => wanted.includes(size)) && others.every((size) => /^(\d\d?|\d{6,})$/.test(size));
  return wanted.length === 0 || isOwn;
}

/** A slip of the finger leaves the first letters of each word. What follows a figure is its unit, as in "5 ltr". */
const beginsLike = (typed: string, name: string) =>
  name.slice(0, 2) === typed.slice(0, 2) &&
  typed
    .replace(/\d\S* ?\p{L}*/gu, "")
    .split(" ")
    .every((word) => ` ${name}`.includes(` ${word.slice(0, 2)}`));

/** Whether a text that named nothing was meant for these goods: it is their code, or of their size and in their name or like it. */
function isMeant(text: string, { product_name, product_code }: CartItem): boolean {
  const [typed, name] = [matchKey(text), matchKey(product_name)];
  // The code TE-104 is not meant for tea.
  const isCode = /^\S*\d$/.test(typed);
  const isLikeName = name.includes(typed) || (!isCode && beginsLike(typed, name));
  return typed === matchKey(product_code) || (isOfSize(typed, name) && isLikeName);
}

/** Enters what was named on the active bill: goods, or a text that no goods have. */
export function ringUp(counter: Counter, entries: (CartItem | string)[], rules: BillRules): Counter {
  // The touch screen has one figure for each product.
  const oneLineEach = counter.screen === "touch";
  return entries.reduce<Counter>((held, entry) => {
    if (typeof entry === "string")
      return changeTab(held, held.activeTabId, (tab) => ({ ...tab, missed: [...tab.missed, entry] }));
    const { lines } = activeTab(held).bill;
    const next = changeBill(held, (bill) => addItem(bill, entry, rules, oneLineEach));
    const named = activeTab(next).bill.lines.find((line) => !lines.includes(line));
    return changeTab(next, next.activeTabId, (tab) => ({
      ...tab,
      namedKey: named?.key,
      missed: tab.missed.filter((text) => !isMeant(text, entry)),
    }));
  }, counter);
}
