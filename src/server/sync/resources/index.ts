/*
 * Sets out, for each record type, which rights it needs, which schema it must pass, which fields
 * get special treatment and which functions act on it. It is mostly a table of functions from
 * other modules, which run when a caller looks up a type and invokes them; countingFields does so
 * to decide which fields of a push take effect. The one piece of logic kept here, settleVoucher,
 * is handed to both the voucher and the payment entry, so that either route settles a voucher in
 * the same way. The list of type names is taken from the table's own keys.
 */
import { withPlanEntries } from "#shared/planDays.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { priceNewStandIn } from "../../combos/standIns.ts";
import {
  allocatePayment,
  followVoucherState,
  presentPaymentAllocations,
  presentVoucherPayments,
  shareTotal,
  unpackPayments,
} from "../../documents/allocations.ts";
import {
  isNoWalkIn,
  joinVoucherParty,
  keepPartyInUse,
  restoreNamedParty,
  takePaymentsAlong,
} from "../../documents/parties.ts";
import { keepNumbersApart } from "../../documents/series.ts";
import {
  announceCreditedTwice,
  changesSetOff,
  followSetOff,
  setOffLinks,
  withoutSetOff,
} from "../../documents/setOff.ts";
import type { Books, Resource } from "../../frame/books/books.ts";
import { findRecord, type RecordType } from "../../frame/books/records.ts";
import { recordEdit, recordPrices } from "../../history/history.ts";
import { dropSampleJobs, linkServiceInvoice } from "../../jobs/links.ts";
import {
  linkFirstBill,
  passMoneyOn,
  presentBills,
  settleBill,
  settleCreditedBills,
} from "../../memberships/billLinks.ts";
import { followBill } from "../../memberships/lostRenewals.ts";
import { keepSoldTerms } from "../../memberships/membership.ts";
import {
  keepPackageWhole,
  keepRecordInUse,
  resendChildren,
  restoreNamedRecords,
} from "../../memberships/namedRecords.ts";
import { reschedule } from "../../memberships/schedule.ts";
import { passTaxOn } from "../../memberships/taxes.ts";
import { announceLead, announceMembership, announceSharedCode, announceVoucher } from "../../notifications/notices.ts";
import { applyRewardPoints } from "../../rewards/rewards.ts";
import { applyAdjustments, applyVoucherLines, presentStock } from "../../stock/stock.ts";
import { restoreNamedTax } from "../../taxes/uses.ts";
import {
  asJustSold,
  isKnownBill,
  isKnownMembership,
  isMembershipProduct,
  mayMarkLead,
  reshapeLead,
  reshapeMember,
  reshapePackage,
  reshapeSubscription,
  reshapeTrainingPlan,
  unpackSubscription,
} from "./club.ts";
import { schemas } from "./schemas.ts";
import { isServerOwnedVoucher, isSlotProduct, withoutSlotMark } from "./serverOwned.ts";
import { isKnownVersion, keepsType, recordVersion } from "./versions.ts";

/** A bill can bring a new party with it, and a party's page takes payments that settle bills. */
const trading = ["voucher", "parties", "subscription"] as const;

/** A taken-back invoice and a membership follow what is paid on them, and on the credit notes that name its bill. */
function settleVoucher(books: Books, voucherId: number): void {
  // Vouchers get here through shareTotal and payments through allocatePayment, so a step added,
  // dropped or moved here changes both.
  passMoneyOn(books, voucherId);
  followSetOff(books, voucherId);
  settleBill(books, voucherId);
  // The voucher is looked up only now, after the three calls above, so this step gets the row as
  // it stands once they have run. An id without a record passes undefined on.
  settleCreditedBills(books, findRecord(books.db, "voucher", voucherId)?.data);
}

/**
 * In countingFields, a yes from isServersOwn leaves only followUps, so a type that has none, such
 * as subscription, then counts no field. The names in edited are added when a push revives a
 * deleted record: a payment pushed with changed ["amount"] counts as ["amount",
 * "voucher_payment"]. An empty changed adds nothing there and stays empty. A reshape may return
 * just the fields it sets, as reshapePackage does with hsn, while asJustSold, an admit, returns
 * the whole row.
 */
export const resources: Record<RecordType, Resource> = {
  party: {
    needs: trading,
    deleteNeeds: "parties",
    staffMayNotDelete: true,
    schema: schemas.party,
    permits: isNoWalkIn,
    dependents: { type: "party_notes", column: "party_id" },
    effects: [recordEdit, keepPartyInUse, dropSampleJobs],
  },
  catalog_product: {
    needs: ["catalog", "voucher", "subscription"],
    // A part is enough without the flag: a product with a setup_fee record gets the pair even if
    // is_subscribable is off, and one with neither gets "catalog" alone.
    editNeeds: (product) => (isMembershipProduct(product) ? ["catalog", "subscription"] : "catalog"),
    deleteNeeds: ["catalog", "subscription"],
    staffMayNotDelete: true,
    schema: schemas.catalog_product,
    fixed: ["is_slot"],
    admit: withoutSlotMark,
    // In a push these hold stock movements; in a pull `inventories` holds the stock itself.
    transient: ["inventories", "inventories_log"],
    reshape: reshapePackage,
    isServersOwn: isSlotProduct,
    effects: [
      restoreNamedTax,
      priceNewStandIn,
      applyAdjustments,
      recordEdit,
      recordPrices,
      dropSampleJobs,
      keepPackageWhole,
      keepRecordInUse,
      passTaxOn,
      announceSharedCode,
    ],
    onTurnDown: resendChildren,
    present: presentStock,
  },
  voucher: {
    needs: trading,
    deleteNeeds: ["voucher", "subscription"],
    staffMayNotDelete: true,
    schema: schemas.voucher,
    permits: keepsType,
    fixed: ["is_subscription", "is_service", "is_slot"],
    admit: withoutSlotMark,
    // Without its date, a bill would be missing from every period.
    reshape: ({ voucher_date, created_at }, before) => ({
      voucher_date: voucher_date || before.voucher_date || created_at || nowTimestamp(),
    }),
    transient: ["voucher_payments", "paid_amount", "is_paid", "reward_points", "redeem_points"],
    followUps: ["due_date", "is_closed"],
    // isKnownBill goes by the stored voucher's is_subscription and takes only the id from the
    // push, so a push cannot change the outcome by leaving the flag out. On a yes, countingFields
    // returns before it asks isUnedited. With changed ["due_date", "grand_total"] and a live bill
    // whose due_date is blank, only due_date counts; if the bill already has one, nothing does.
    isServersOwn: (db, voucher) => isKnownBill(db, voucher) || isServerOwnedVoucher(db, voucher),
    isUnedited: isKnownVersion,
    effects: [
      linkServiceInvoice,
      recordVersion,
      restoreNamedParty,
      unpackPayments,
      followVoucherState,
      takePaymentsAlong,
      shareTotal(settleVoucher),
      applyVoucherLines,
      applyRewardPoints,
      recordEdit,
      announceVoucher,
      announceCreditedTwice,
      followBill,
      keepNumbersApart,
    ],
    present: presentVoucherPayments,
  },
  category: {
    // Forms add categories as they go, and that of an expense is open to all.
    needs: "member",
    // The record is ignored, so every category gets the same answer, unlike a product, whose
    // content decides.
    editNeeds: () => "setting",
    deleteNeeds: "setting",
    schema: schemas.category,
  },
  payment: {
    needs: trading,
    staffMayNotDelete: true,
    schema: schemas.payment,
    permits: keepsType,
    admit: withoutSetOff,
    isServersOwn: changesSetOff,
    transient: ["voucher_payment"],
    edited: ["voucher_payment"],
    effects: [
      restoreNamedParty,
      allocatePayment(settleVoucher, setOffLinks),
      recordEdit,
      joinVoucherParty,
      keepNumbersApart,
    ],
    present: presentPaymentAllocations,
  },
  party_notes: {
    needs: trading,
    schema: schemas.party_notes,
  },
  member: {
    needs: "subscription",
    schema: schemas.member,
    staffMayNotDelete: true,
    transient: ["assigned_plans", "training_plan_ids"],
    edited: ["assigned_plans", "training_plan_ids"],
    reshape: reshapeMember,
    dependents: { type: "member_progress", column: "member_id" },
    effects: [keepRecordInUse],
  },
  subscription: {
    needs: "subscription",
    staffMayNotDelete: true,
    schema: schemas.subscription,
    admit: asJustSold,
    isServersOwn: isKnownMembership,
    transient: [
      "subscription_voucher",
      "subscription_vouchers",
      "member",
      "members",
      "member_objects",
      "voucher",
      "voucher_items",
    ],
    reshape: reshapeSubscription,
    effects: [unpackSubscription, restoreNamedRecords, keepSoldTerms, linkFirstBill, reschedule, announceMembership],
    present: presentBills,
  },
  member_progress: {
    needs: "subscription",
    schema: schemas.member_progress,
  },
  enquiry: {
    needs: "member",
    staffMayNotDelete: true,
    schema: schemas.enquiry,
    permits: mayMarkLead,
    reshape: reshapeLead,
    dependents: { type: "enquiry_notes", column: "enquiry_id" },
    effects: [announceLead],
  },
  enquiry_notes: {
    needs: "member",
    schema: schemas.enquiry_notes,
  },
  training_plan: {
    needs: "subscription",
    schema: schemas.training_plan,
    joinItems: { plan_days: withPlanEntries },
    reshape: reshapeTrainingPlan,
  },
};

/**
 * Object.keys is typed as string[], hence the cast. It holds because the Record type above demands
 * an entry for every RecordType and rejects other names. The order is that of the entries, party
 * first and training_plan last, so moving an entry moves it here too.
 */
export const recordTypes = Object.keys(resources) as RecordType[];
