import type { SubscriptionRow } from "./club.ts";
import type { VoucherRow } from "./vouchers.ts";

type ListedColumns = "id" | "grand_total" | "paid_amount" | "created_at" | "sync_status" | "syncstamp" | "sync_message";

/** The one member of a membership, or those of its group in their order. */
export interface MemberNames {
  first_member: string | null;
  first_mobile: string | null;
  /** The others, joined by commas. */
  more_names: string | null;
  more_count: number;
}

/** What lists show of a membership. The `bill_` figures are those of the bill that speaks for it, else its own. */
export interface LightMembership
  extends Pick<SubscriptionRow, ListedColumns | "subscription_number" | "status" | "start_date" | "last_paid_date">,
    MemberNames {
  party_name: string | null;
  party_type: string | null;
  package_name: string | null;
  plan_name: string | null;
  plan_code: string | null;
  next_bill_date: string | null;
  cycle_end_date: string | null;
  bill_total: number | null;
  bill_paid: number | null;
  bill_due_date: string | null;
  /** What is still to pay on all of its bills. */
  balance: number;
}

export type LightMembershipBill = Pick<VoucherRow, ListedColumns | "voucher_number" | "voucher_date"> & MemberNames;
