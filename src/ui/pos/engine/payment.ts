import type { PaymentMode } from "#shared/records/index.ts";
import { readFigure } from "#shared/values/figures.ts";
import { sumMoney, toFixed2 } from "#shared/values/money.ts";
import { readText } from "#shared/values/texts.ts";
import { billTotals, setPayment } from "#ui/vouchers/index.ts";
import { changeBill } from "./bills.ts";
import type { Capture, Counter } from "./counterSlice.ts";
import { activeTab } from "./tabs.ts";

export const posPaymentModes = [
  { code: "cash", label: "Cash", shortcut: "F5" },
  { code: "card", label: "Card", shortcut: "F6" },
  { code: "upi", label: "UPI", shortcut: "F7" },
] as const;

/** An amount that has its point. The one of "Rs." belongs to the word. */
const HAS_POINT = /(?<![\p{L}\p{M}])\.\d*$/u;

interface Receipt {
  capture: Capture | null;
  isCounted?: boolean;
}

/** A figure is for the goods on the bill: without any, none is taken. */
function receive(counter: Counter, amount: number, { capture, isCounted }: Receipt): Counter {
  if (amount > 0 && activeTab(counter).bill.lines.length === 0) return counter;
  return changeBill({ ...counter, capture }, (bill) => setPayment(bill, { amount, isCounted, isAhead: false }));
}

const OFFERED: Capture = { text: null };
const payableOf = (counter: Counter) => billTotals(activeTab(counter).bill).payable;

/** Takes whatever the bill comes to, also with the goods that follow, until an amount is typed or counted. */
export const receiveExact = (counter: Counter, mode?: PaymentMode): Counter =>
  changeBill({ ...counter, capture: counter.capture && OFFERED }, (bill) => ({
    ...setPayment(bill, { mode: mode ?? bill.payment.mode, isAhead: false }),
    markAsPaid: true,
  }));

/** Choosing a mode takes the exact amount at once. A new capture leads the keyboard there, also from the next name. */
export function startCapture(counter: Counter, mode: PaymentMode): Counter {
  const next = receiveExact({ ...counter, capture: OFFERED }, mode);
  return { ...next, capture: next.capture && { ...next.capture } };
}

/** Keys that write no digit of any script do nothing by themselves, but may begin an amount, as in "Rs. 500". */
const hasDigit = (text: string) => /\p{Nd}/u.test(readText(text));

export function isRefused(capture: Capture | null): boolean {
  const text = capture?.text ?? "";
  return hasDigit(text) && Number.isNaN(readFigure(text));
}

/** Ends the typing of the amount received, which stays on the bill. A text that is refused stays on show. */
export const endCapture = (counter: Counter): Counter =>
  isRefused(counter.capture) ? counter : { ...counter, capture: null };

/** Takes what the field of the amount received shows. A text that names no amount changes none. */
export function setText(counter: Counter, text: string): Counter {
  const figure = readFigure(text);
  if (Number.isNaN(figure)) return { ...counter, capture: { text } };
  return receive(counter, toFixed2(figure), { capture: { text } });
}

/** Takes a character or "Backspace". An amount that is offered or marked gives way to the key. */
export function typeAmount(counter: Counter, key: string, isMarked = false): Counter {
  const { capture } = counter;
  const typed = (!isMarked && capture?.text) || "";
  if (key === "." && HAS_POINT.test(readText(typed))) return counter;
  if (key !== "Backspace") return setText(counter, `${typed}${key}`);
  const isSlip = typed.length === 1 && !hasDigit(typed);
  if (isSlip) return { ...counter, capture: OFFERED };
  return setText(counter, typed.slice(0, -1));
}

export const receiveNothing = (counter: Counter): Counter =>
  receive(counter, 0, { capture: counter.capture && OFFERED });

/** Notes add up. The first takes the place of the exact amount, and of a typed one while that is the total. */
export function addNote(counter: Counter, note: number): Counter {
  const { payment, markAsPaid } = activeTab(counter).bill;
  const addsUp = !markAsPaid && (payment.isCounted || payment.amount !== payableOf(counter));
  const received = addsUp ? sumMoney([payment.amount, note]) : note;
  return receive(counter, received, { capture: counter.capture && OFFERED, isCounted: true });
}
