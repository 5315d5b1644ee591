export { PartyDetailsDialog } from "./details/PartyDetailsDialog.tsx";
export { PartyHeaderStats } from "./details/PartyHeaderStats.tsx";
export { PartyQuickGlance } from "./details/PartyQuickGlance.tsx";
export { availablePoints, pointsOfSale, rewardNotes } from "./details/rewards.ts";
export { PartiesTabs } from "./directory/PartiesTabs.tsx";
export { BalanceAdvice, PartyBalance } from "./directory/PartyBalance.tsx";
export { type PartyChoice, PartyPicker } from "./directory/PartyPicker.tsx";
export { PartySummaryStrip } from "./directory/PartySummaryStrip.tsx";
export { loadParty, partyChoices, partyTypes } from "./directory/store.ts";
export { usePartyField } from "./directory/usePartyField.ts";
export { NotesPanel } from "./history/NotesPanel.tsx";
export { createPaymentParty, deletePayment, readPayment, updatePayment } from "./payments/actions.ts";
export { PaymentModeSelect, paymentModes } from "./payments/PaymentModeSelect.tsx";
export { paymentKinds, paymentListPath, useRoutePaymentType } from "./payments/paymentKinds.ts";
export { confirmDay, confirmDirection, confirmPaidOnce } from "./payments/questions.tsx";
export {
  remainderOf,
  resettle,
  type SettlementRow,
  settlementPayload,
  settlementRows,
  toggleSettlement,
} from "./payments/settlement.ts";
export { usePaymentNumber } from "./payments/usePaymentNumber.ts";
