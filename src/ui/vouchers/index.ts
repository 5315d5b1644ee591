export { FigureCell, PricingCells, type PricingColumns, SerialCell } from "./entry/cart/cells.tsx";
export { cartClasses, DiscountSwitch, PricingHeadings, PricingSums } from "./entry/cart/frame.tsx";
export { showTaxSummary } from "./entry/cart/TaxSummary.tsx";
export { focusField, itemField, PARTY_FIELD, quantityField } from "./entry/focus.ts";
export { NumberField } from "./entry/header/NumberField.tsx";
export { BlockHeading, FigureRow, LinkButton } from "./entry/parts.tsx";
export { confirmPrices } from "./entry/unpriced.tsx";
export { listPath, viewPath } from "./families.ts";
export { VoucherTypeTabs } from "./list/VoucherTypeTabs.tsx";
export type { NewPayment, PaymentActions } from "./payments/actions.ts";
export { PaymentsDialog } from "./payments/PaymentsDialog.tsx";
export { checkNewPayment, correctionFits } from "./payments/rules.ts";
export { VoucherPaymentsDialog } from "./payments/VoucherPaymentsDialog.tsx";
export { AddedGst } from "./sale/AddedGst.tsx";
export { checkSale, reserveVoucherNumber, saveNewVoucher } from "./sale/actions.ts";
export {
  type Bill,
  type BillLine,
  type BillRules,
  type GivenTerms,
  hasContent,
  newBill,
  walkInParty,
} from "./sale/bill.ts";
export { cartItemFromProduct } from "./sale/cartItems.ts";
export { discardDraft, findDraft, offerDraft, useDraftAutosave } from "./sale/drafts.ts";
export { setFields, setParty, setPayment, withPresentParty } from "./sale/header.ts";
export { cessRefusal, discountRefusal, lineDiscountRefusal } from "./sale/limits.ts";
export {
  addItem,
  applyRules,
  changedTerms,
  changeLine,
  givenDiscountOf,
  type LineChange,
  NO_DISCOUNT,
  nextLineKey,
  removeLine,
  ruledTerms,
  withItemsOf,
} from "./sale/lines.ts";
export { isOwedByNobody, openRestMessage } from "./sale/openRest.ts";
export { memberPricing } from "./sale/queries.ts";
export { RewardRedeemBox } from "./sale/RewardRedeemBox.tsx";
export { selectBillRules, useBillRules, useFreshSettings, useMemberPricing, usePresentParty } from "./sale/store.ts";
export { type BillTotals, billTotals } from "./sale/totals.ts";
export { useHeldCodes } from "./sale/useHeldCodes.ts";
export { useRuledState } from "./sale/useRuledState.ts";
export { useScanner } from "./sale/useScanner.ts";
export { serviceInvoices, shownServiceInvoice } from "./view/serviceInvoices.ts";
export { withReservation } from "./view/slotInvoice.ts";
export { type ShownBill, useMembershipBill } from "./view/useMembershipBill.ts";
export type { ViewState } from "./view/viewedVoucher.ts";
