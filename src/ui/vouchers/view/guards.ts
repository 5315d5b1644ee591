import type { VoucherGraph } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toPaise } from "#shared/values/money.ts";
import { familyOf } from "../families.ts";

// What may be done with a stored voucher. Every screen asks here; a refusal is the text to show.

type Guarded = Pick<
  VoucherGraph,
  | "type"
  | "grand_total"
  | "paid_amount"
  | "totalPaidAmount"
  | "is_closed"
  | "is_service"
  | "is_subscription"
  | "is_slot"
> & { items: { tax_code: string | null }[] };

/** Made by a membership or a booking, which alone may change it. */
const isGenerated = (voucher: Guarded) => isFlagOn(voucher.is_subscription) || isFlagOn(voucher.is_slot);

const paiseReceived = (voucher: Guarded) => Math.max(toPaise(voucher.paid_amount), toPaise(voucher.totalPaidAmount));

export const isPaidOff = (voucher: Guarded) => paiseReceived(voucher) >= toPaise(voucher.grand_total);

export const isOrdinary = (voucher: Guarded) => !isGenerated(voucher) && !isFlagOn(voucher.is_service);

/** With GST switched off, an edit takes the tax off these lines. */
export const losesGst = (voucher: Guarded, isGstEnabled: boolean) =>
  !isGstEnabled && voucher.items.some(({ tax_code }) => tax_code && tax_code !== "GST_NONE");

export function editRefusal(voucher: Guarded, isGstEnabled: boolean): { message: string } | undefined {
  if (isFlagOn(voucher.is_closed)) return { message: "You cannot edit a closed order" };
  if (!isOrdinary(voucher)) return { message: "Generated invoice cannot be edited" };
  if (isPaidOff(voucher)) return { message: "You cannot edit a paid/closed order" };
  if (losesGst(voucher, isGstEnabled) && paiseReceived(voucher) > 0) {
    return {
      message:
        "This voucher cannot be edited as it includes GST items and its already partially paid. Enable GST to make further changes.",
    };
  }
  return undefined;
}

export function deleteRefusal(voucher: Guarded): { message: string } | undefined {
  if (isGenerated(voucher)) return { message: "Generated invoice cannot be deleted" };
  if (paiseReceived(voucher) > 0) return { message: "This invoice can't be deleted because it is already paid" };
  return undefined;
}

export const isConvertible = (voucher: Guarded) =>
  familyOf(voucher.type).convertsTo !== undefined && !isFlagOn(voucher.is_closed);

/** A booking's invoice is paid on the booking's own page. The credit note of a cancelled one is refunded here. */
export const awaitsPayment = (voucher: Guarded) =>
  familyOf(voucher.type).takesPayment &&
  !(isFlagOn(voucher.is_slot) && voucher.type === "sales_invoice") &&
  toPaise(voucher.paid_amount) !== toPaise(voucher.grand_total);
