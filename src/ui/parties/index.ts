export { PartyQuickGlance } from "./details/PartyQuickGlance.tsx";
export { availablePoints, rewardNotes } from "./details/rewards.ts";
export { PartiesTabs } from "./directory/PartiesTabs.tsx";
export { type PartyChoice, PartyPicker } from "./directory/PartyPicker.tsx";
export { PartySummaryStrip } from "./directory/PartySummaryStrip.tsx";
export { loadParty, useParties } from "./directory/store.ts";
export { announceCreated, announceUpdated, openPartyDialog } from "./editor/openPartyDialog.tsx";
export { PaymentModeSelect, paymentModes } from "./payments/PaymentModeSelect.tsx";
