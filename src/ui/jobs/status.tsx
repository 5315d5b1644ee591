/*
 * Shows a job's status as a coloured badge and works out how far its invoice is paid.
 */
import { Badge } from "@mantine/core";
import { type PaymentStatus, paymentStatus } from "#shared/documents/voucherTypes.ts";
import { jobStatusRule } from "#shared/jobs.ts";
import type { LightJob } from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";

export function JobStatusBadge({ status }: { status: string | null }) {
  const { label, color } = jobStatusRule(status);
  // White cannot be read on these light grounds.
  return (
    <Badge variant="filled" color={color} c="black">
      {translate(label)}
    </Badge>
  );
}

/**
 * A job without a voucher has no amounts to compare, so it counts as unpaid.
 */
export const jobPaymentStatus = ({ voucher }: LightJob): PaymentStatus =>
  voucher ? paymentStatus(voucher.grand_total, voucher.paid_amount) : "Unpaid";
