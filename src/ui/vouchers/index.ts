export { useDecimalText } from "./entry/useDecimalText.ts";
export { convertPath, createPath, editPath, familyOf, listPath, viewPath, voucherFamilies } from "./families.ts";
export { VoucherTypeTabs } from "./list/VoucherTypeTabs.tsx";
export { checkSale, reserveVoucherNumber, saveNewVoucher } from "./sale/actions.ts";
export {
  type Bill,
  type BillLine,
  type BillParty,
  type BillRules,
  filledLines,
  hasContent,
  isSameState,
  newBill,
  walkInParty,
} from "./sale/bill.ts";
export { cartItemFromProduct } from "./sale/cartItems.ts";
export { discardDraft, findDraft, offerDraft, saveDraft, useDraftAutosave } from "./sale/drafts.ts";
export { setFields, setParty, setPayment } from "./sale/header.ts";
export { addItem, applyRules, changeLine, type LineChange, removeLine, switchDiscounts } from "./sale/lines.ts";
export { storedVoucher } from "./sale/queries.ts";
export { RewardRedeemBox } from "./sale/RewardRedeemBox.tsx";
export { pointsEarned } from "./sale/rewards.ts";
export { selectBillRules, useBillRules, useMemberPricing } from "./sale/store.ts";
export { type BillTotals, billTotals } from "./sale/totals.ts";
