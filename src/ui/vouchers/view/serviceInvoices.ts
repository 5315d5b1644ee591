/*
 * Reads, pays and deletes the invoices that the server makes from service jobs. Answers come in
 * several shapes, so a single invoice is first unwrapped and then turned into the same voucher
 * graph that stored vouchers have, while the list keeps its light rows and only has its ids made
 * numeric. The queries watch the voucher and payment topics, which adding a payment marks as
 * changed.
 */
import type {
  LightServiceInvoice,
  PartyAddressRow,
  VoucherGraph,
  VoucherPaymentRequest,
} from "#shared/records/index.ts";
import { today } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { api, dataOf, logError } from "#ui/core/bridge.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

type Relations = "items" | "charges" | "address" | "payments";

/** An invoice that the server made from a service job, as the server writes it. */
interface ServerInvoice extends Omit<VoucherGraph, "id" | "party" | Relations>, Partial<Pick<VoucherGraph, Relations>> {
  /**
   * May arrive as text; `toVoucher` makes it a number.
   */
  id: number | string;
  party?: (VoucherGraph["party"] & { addresses?: PartyAddressRow[] }) | null;
  voucher_items?: VoucherGraph["items"];
  voucher_payments?: VoucherGraph["payments"];
}

/**
 * The fixed type and service flag come after the spread, so they override what the server sent. An
 * empty `items` gives way to `voucher_items`, as its length is tested, whereas `voucher_payments`
 * wins over `payments` even when it is empty. Missing relations become empty lists, so readers
 * such as `withPrintedAddresses` can take their length.
 */
function toVoucher({ voucher_items, voucher_payments, party, ...invoice }: ServerInvoice): VoucherGraph {
  return {
    ...invoice,
    id: toNumber(invoice.id),
    type: "sales_invoice",
    is_service: 1,
    party: party ? { ...party, party_addresses: party.party_addresses ?? party.addresses ?? [] } : null,
    items: invoice.items?.length ? invoice.items : (voucher_items ?? []),
    charges: invoice.charges ?? [],
    address: invoice.address ?? [],
    payments: voucher_payments ?? invoice.payments ?? [],
  };
}

type Wrapped = ServerInvoice & { voucher?: Wrapped; data?: Wrapped };

/**
 * Tries the deepest wrappings before the plain ones: `{ data: { voucher: X } }` and `{ data: X }`
 * both give X, and an answer without either key is taken as the invoice itself.
 */
const unwrapServiceInvoice = (answer: Wrapped) => answer.voucher ?? answer.data?.voucher ?? answer.data ?? answer;

const watches = ["voucher", "payment"] as const;

/** Light rows. A server may ignore the arguments and answer every invoice whole. */
export async function fetchServiceInvoices(server: ServerClient, params?: object): Promise<LightServiceInvoice[]> {
  const { vouchers } = await server.get<{ vouchers?: (LightServiceInvoice | null)[] }>("/service-jobs/all-invoices", {
    params: { light: 1, ...params },
  });
  // Drops null rows and rows without an id; a row with the id "17" is kept with 17.
  return (vouchers ?? []).flatMap((invoice) => (invoice?.id ? { ...invoice, id: toNumber(invoice.id) } : []));
}

/** Newest first. */
export const serviceInvoices = querySlice<LightServiceInvoice[]>(
  "serviceInvoice",
  "serviceInvoice/fetchAll",
  async (_, { server }) =>
    (await fetchServiceInvoices(server)).sort((a, b) => Date.parse(b.created_at) - Date.parse(a.created_at)),
  { watches },
);

export const shownServiceInvoice = querySlice(
  "shownServiceInvoice",
  "serviceInvoice/fetch",
  async (id: number, { server }) =>
    toVoucher(unwrapServiceInvoice(await server.get<Wrapped>(`/service-jobs/invoice/${id}`))),
  { watches },
);

/**
 * Posts the whole invoice with the payment's fields over it. The spread must come first: placed
 * last, its "sales_invoice" would replace the type "payment_in".
 */
export const addServicePayment = asyncAction(
  "serviceInvoice/addPayment",
  async ({ invoice, payment }: { invoice: VoucherGraph; payment: VoucherPaymentRequest }, { server, getState }) => {
    await requireOnline();
    return server.create("/service-jobs/payment", {
      ...invoice,
      voucher_id: invoice.id,
      type: "payment_in",
      amount: payment.paid_amount,
      mode: payment.mode,
      reference_number: payment.reference_number,
      payment_date: today(),
      user_id: selectUserId(getState()),
    });
  },
  { changes: watches },
);

/**
 * The server's invoice goes first and the copy stored here second, so a refusal by the server
 * leaves the local copy in place. Only then is the job released from the invoice, if the answer
 * names one.
 */
export const deleteServiceInvoice = asyncAction(
  "serviceInvoice/delete",
  async (id: number, { server }) => {
    const answer = await server.delete<{ service_job_id?: number } | null>(`/service-jobs/invoice/${id}`);
    await dataOf(api.deleteSalesOrder(id));
    if (!answer?.service_job_id) return;
    // The invoice is gone either way, so a job that still names it is no reason to report a failure.
    await server
      .put(`/service-jobs/${answer.service_job_id}`, { voucher_id: null })
      .catch((error) => logError("Error editing service job", error));
  },
  { logAs: "Error deleting service invoice", changes: ["voucher"] },
);
