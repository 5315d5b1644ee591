export { listPath } from "./families.ts";
export { VoucherTypeTabs } from "./list/VoucherTypeTabs.tsx";
export { checkSale, reserveVoucherNumber, saveNewVoucher } from "./sale/actions.ts";
export {
  type Bill,
  type BillLine,
  type BillRules,
  filledLines,
  newBill,
  walkInParty,
} from "./sale/bill.ts";
export { cartItemFromProduct } from "./sale/cartItems.ts";
export { findDraft, offerDraft, useDraftAutosave } from "./sale/drafts.ts";
export { setFields, setParty, setPayment } from "./sale/header.ts";
export { discountRefusal, lineDiscountRefusal } from "./sale/limits.ts";
export {
  addItem,
  applyRules,
  changeLine,
  givenDiscountOf,
  type LineChange,
  removeLine,
  switchDiscounts,
} from "./sale/lines.ts";
export { RewardRedeemBox } from "./sale/RewardRedeemBox.tsx";
export { selectBillRules, useBillRules, useMemberPricing } from "./sale/store.ts";
export { type BillTotals, billTotals } from "./sale/totals.ts";
