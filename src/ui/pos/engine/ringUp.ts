import type { CartItem } from "#shared/gst/voucherLine.ts";
import { judgeBy, readTyped, toSearchable } from "#ui/core/kit/fields/matching.ts";
import type { Figure, Name } from "#ui/core/kit/fields/names.ts";
import { placeFigures } from "#ui/core/kit/fields/sizes.ts";
import { addItem, type BillLine, type BillRules } from "#ui/vouchers/index.ts";
import { changeBill } from "./bills.ts";
import type { Counter } from "./counterSlice.ts";
import { activeTab, changeTab } from "./tabs.ts";

/**
 * A slip of the finger leaves the first letters of each word. What stands beside the size may be a serial number, or the 1 of goods whose
 * name `isRight`, which are rung up singly. Any other quantity is asked about until it is on the bill.
 */
function isSlipFor(typed: Name, own: Name, isRight: boolean): boolean {
  const beginsLike = (word: string | undefined) => own.words.find((one) => one.slice(0, 2) === word?.slice(0, 2));
  if (!typed.words.every(beginsLike) || beginsLike(typed.words[0]) !== own.words[0]) return false;
  const figures = typed.figures.map((figure) => ({ ...figure, unit: "" }));
  const { surplus, free } = placeFigures(figures, own.figures);
  const isBeside = ({ digits, value }: Figure) => digits.length > 5 || (isRight && value === 1);
  return typed.figures.length === 0 || (free.length === 0 && surplus.every(isBeside));
}

/** Whether a text that took nothing was meant for these goods. */
function isMeant(text: string, { product_name, product_code }: CartItem): boolean {
  const goods = toSearchable(product_name, product_code);
  const fit = judgeBy(text)(goods);
  return (fit && fit.verdict !== "listed") || isSlipFor(readTyped(text), goods.name, fit !== null);
}

/** Whether a line has the goods of a text in the quantity that was typed beside their name. */
export const isBilled = (text: string, { product_name, product_code, quantity }: BillLine) =>
  judgeBy(text)(toSearchable(product_name, product_code))?.surplus?.value === quantity;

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
