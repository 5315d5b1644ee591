import { formatDate } from "#shared/time/dates.ts";
import { translate } from "#ui/i18n/index.ts";
import type { Bill } from "#ui/vouchers/index.ts";

/** The head of a bill as both screens word it. */
export const billFacts = ({ voucher_number, voucher_date, party }: Bill) => ({
  number: voucher_number || "-",
  date: formatDate(voucher_date ?? new Date(), "DD/MM/YYYY"),
  party: party?.name || party?.phone_number || translate("Walk-in"),
});
