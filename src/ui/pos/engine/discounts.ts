import { readLocalStorageValue } from "@mantine/hooks";
import type { DiscountType } from "#shared/records/index.ts";
import type { Bill } from "#ui/vouchers/index.ts";
import type { CounterScreen } from "./counterSlice.ts";

const KIND_KEY = "discountKind";

export const keepDiscountKind = (type: DiscountType) => localStorage.setItem(KIND_KEY, JSON.stringify(type));

/** A discount to come is of the kind that was chosen last: "10" may be 10% or ₹10. */
export const nextDiscount = () => ({
  type: readLocalStorageValue<DiscountType>({ key: KIND_KEY, defaultValue: "rate" }),
  value: 0,
});

export const hasLineDiscount = (bill: Bill) =>
  bill.lines.some((line) => line.item_discount > 0 || line.item_discount_amount > 0);

export const lineDiscountsInTheWay = {
  message: "To apply an order discount, please remove the discounts applied to individual items.",
};

const columnInTheWay = { message: "To apply an order discount, please disable the item discount first." };

/** Why the order discount cannot be switched on. On the touch screen an unused discount column just gives way. */
export function orderDiscountObstacle(bill: Bill, screen: CounterScreen): string | null {
  if (hasLineDiscount(bill)) return lineDiscountsInTheWay.message;
  return screen === "keyboard" && bill.discountEnabled ? columnInTheWay.message : null;
}

export function switchOrderDiscount(bill: Bill, isOn: boolean): Bill {
  if (!isOn) return { ...bill, orderDiscount: null };
  return { ...bill, discountEnabled: false, orderDiscount: bill.orderDiscount ?? nextDiscount() };
}
