import { toPaise } from "#shared/values/money.ts";
import type { Bill, PricedLine } from "./bill.ts";
import { givenDiscountOf } from "./lines.ts";

// A figure beyond its limit stays on the bill as it was typed. These rules mark its field and stop the save.

const discountMessage = "A discount cannot be more than the amount that it comes off";
const cessMessage = "Cess must be less than the taxable value";

export function discountRefusal(discount: Bill["orderDiscount"], base: number): string | undefined {
  const isTooLarge = discount && toPaise(discount.value) > toPaise(discount.type === "rate" ? 100 : base);
  return isTooLarge ? discountMessage : undefined;
}

export const lineDiscountRefusal = (line: PricedLine) => discountRefusal(givenDiscountOf(line), line.subtotal);

export const cessRefusal = (line: PricedLine) => (line.cess_rate >= 100 ? cessMessage : undefined);
