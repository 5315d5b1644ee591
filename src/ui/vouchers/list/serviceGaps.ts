import type { LightServiceInvoice } from "#shared/records/index.ts";
import { localTimeZone } from "#shared/time/dates.ts";
import { boundedDays, getPreviousRange, type PeriodBounds } from "#shared/time/periods.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { fetchServiceInvoices } from "../view/serviceInvoices.ts";

/** Where the server's service invoices differ from those stored here. As a rule they do not, and this is empty. */
interface ServiceGaps {
  /** Those that have not arrived here yet. */
  serviceInvoices?: LightServiceInvoice[];
  /** The ids of all the server's, when one that is stored here is not among them. */
  serviceInvoiceIds?: number[];
}

/** Covers the period and the one before it, with which the cards compare it. */
export const serviceGaps = querySlice(
  "serviceInvoiceGaps",
  "serviceInvoice/fetchGaps",
  async (bounds: PeriodBounds, { server }): Promise<ServiceGaps> => {
    const days = boundedDays(bounds);
    const [startDate, endDate] = days ? [getPreviousRange(days).firstDay, days.lastDay] : [];
    // The stored ones are read first, so that an invoice which arrives in between is not taken for a deleted one.
    const stored = new Set(await dataOf(api.getServiceVoucherIds({ startDate, endDate })));
    const period = days && { start_date: startDate, end_date: endDate, timezone: localTimeZone(), costs: 1 };
    const listed = new Set((await fetchServiceInvoices(server, { ...period, ids_only: 1 })).map(({ id }) => id));
    const rows = listed.isSubsetOf(stored) ? [] : await fetchServiceInvoices(server, { ...period });
    const missing = rows.filter(({ id }) => !stored.has(id));
    return {
      ...(missing.length > 0 && { serviceInvoices: missing }),
      ...(!stored.isSubsetOf(listed) && { serviceInvoiceIds: [...listed] }),
    };
  },
  { watches: ["voucher"] },
);
