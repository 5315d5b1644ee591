/*
 * Offers the payment modes as a select and as a list of labels for use elsewhere. Both lists hold
 * the same three values and must be kept in step.
 */
import { Select, type SelectProps } from "@mantine/core";
import type { PaymentMode } from "#shared/records/index.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { translate } from "#ui/i18n/index.ts";

/** As lists and details name them. */
export const paymentModes = [
  { value: "cash", label: "Cash" },
  { value: "upi", label: "UPI" },
  { value: "card", label: "Card" },
] as const;

const modeChoices = [
  { value: "upi", label: "UPI" },
  { value: "card", label: "CARD" },
  { value: "cash", label: "CASH" },
] as const;

interface PaymentModeSelectProps extends Omit<SelectProps<PaymentMode>, "data" | "onChange"> {
  onChange(mode: PaymentMode): void;
}

/**
 * Clearing the select yields null, which is not passed on, so callers get a real mode. A caller
 * may replace the label, which stands before the spread, but not the data.
 */
export function PaymentModeSelect({ onChange, ...select }: PaymentModeSelectProps) {
  return (
    <Select
      label={translate("Payment Mode")}
      {...select}
      data={translateOptions<PaymentMode>(modeChoices)}
      onChange={(mode) => mode && onChange(mode)}
    />
  );
}
