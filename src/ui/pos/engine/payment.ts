import { sumMoney, toNumber } from "#shared/money.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { billTotals, setPayment } from "#ui/vouchers/index.ts";
import { changeBill } from "./bills.ts";
import type { Capture, Counter } from "./counterSlice.ts";
import { activeTab } from "./tabs.ts";

export const posPaymentModes = [
  { code: "cash", label: "Cash", shortcut: "F5" },
  { code: "card", label: "Card", shortcut: "F6" },
  { code: "upi", label: "UPI", shortcut: "F7" },
] as const;

const AMOUNT = /^\d{0,10}(\.\d{0,2})?$/;

interface Receipt {
  capture: Capture | null;
  mode?: PaymentMode;
  isCounted?: boolean;
}

function receive(counter: Counter, amount: number, { capture, mode, isCounted = false }: Receipt): Counter {
  return changeBill({ ...counter, capture }, (bill) =>
    setPayment(bill, { amount, mode: mode ?? bill.payment.mode, isCounted }),
  );
}

const offer = (amount: number): Capture => ({ text: String(amount), isOffered: true });
const payableOf = (counter: Counter) => billTotals(activeTab(counter).bill).payable;

/** Choosing a mode takes the exact amount at once. */
export function startCapture(counter: Counter, mode: PaymentMode): Counter {
  const payable = payableOf(counter);
  return receive(counter, payable, { capture: offer(payable), mode });
}

/** Ends the typing of the amount received, which stays on the bill. */
export const endCapture = (counter: Counter): Counter => ({ ...counter, capture: null });

/**
 * Takes digits, a point or "Backspace", for the chosen mode. An amount that is offered or marked gives way to the key, and a
 * key that would not leave an amount is ignored.
 */
export function typeAmount(counter: Counter, key: string, isMarked = false): Counter {
  const typed = isMarked || counter.capture?.isOffered ? "" : (counter.capture?.text ?? "");
  const text = key === "Backspace" ? typed.slice(0, -1) : `${typed}${key}`;
  if (!AMOUNT.test(text)) return counter;
  const amount = toNumber(text);
  const isCounted = amount !== payableOf(counter);
  return receive(counter, amount, { capture: { text, isOffered: false }, isCounted });
}

export function setReceived(counter: Counter, amount: number): Counter {
  return receive(counter, amount, { capture: counter.capture && offer(amount) });
}

export const receiveExact = (counter: Counter) => setReceived(counter, payableOf(counter));

/** Notes add up. The first takes the place of another mode's amount, and of the exact one, which nobody has counted. */
export function addCash(counter: Counter, note: number): Counter {
  const { amount, mode, isCounted } = activeTab(counter).bill.payment;
  const received = isCounted && mode === "cash" ? sumMoney([amount, note]) : note;
  return receive(counter, received, { capture: counter.capture && offer(received), mode: "cash", isCounted: true });
}
