import { Badge } from "@mantine/core";
import type { PaymentStatus } from "#shared/documents/voucherTypes.ts";
import { translate } from "#ui/i18n/index.ts";

const looks = {
  Paid: { label: "Paid", color: "green" },
  "Partially Paid": { label: "Partially Paid", color: "orange" },
  Unpaid: { label: "Unpaid", color: "red" },
};

export const paymentStatusOptions = Object.entries(looks).map(([value, { label }]) => ({ value, label }));

export function PaymentStatusBadge({ status }: { status: PaymentStatus }) {
  return <Badge color={looks[status].color}>{translate(looks[status].label)}</Badge>;
}
