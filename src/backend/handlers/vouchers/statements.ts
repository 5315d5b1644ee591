/*
 * Offers the entries from which a statement can be picked, and has the server draw the statement
 * of those picked. The first operation reads the local database: vouchers and payments pass the
 * same filter, payments take on the shape of vouchers, and both merge into one dated list. The
 * second takes its token and tenant from the app config, turns the chosen period into days and the
 * rows into one uniform shape, and posts them. A refusal and a broken connection both end as
 * thrown errors, from which the operation makes its failure answer.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type {
  PartyRow,
  PaymentRow,
  StatementEntry,
  StatementFilter,
  StatementRequest,
  StatementRow,
} from "#shared/records/index.ts";
import { today, toLocalTime } from "#shared/time/dates.ts";
import { type DayRange, periodDays, periodLabels } from "#shared/time/periods.ts";
import { isRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Backend } from "../../context.ts";
import { readAppConfig } from "../../db/appConfig.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { getSyncTimeoutMs, RequestError } from "../../session/serverClient.ts";
import { operation } from "../frame/operation.ts";
import { daysOf } from "../frame/queries/periods.ts";
import { lookUp } from "../frame/queries/related.ts";
import { advancedAmount, paymentDate, payments } from "../frame/queries/sources.ts";
import { money } from "../frame/queries/sql.ts";
import { listFilterFields } from "./commonFields.ts";
import { ofParty } from "./lists.ts";
import { liveVouchers } from "./voucherGraph.ts";

type OpenPayment = PaymentRow & { unallocated: number };

/**
 * Gives a payment the field names of a voucher, so that sorting and display need not tell them
 * apart. Its whole amount counts as paid. `payment_id` repeats the id, and sentRow later passes it
 * on.
 */
function asVoucher(payment: OpenPayment) {
  const { id, payment_number, payment_date, amount } = payment;
  const shaped = {
    voucher_number: payment_number,
    voucher_date: payment_date,
    grand_total: amount,
    paid_amount: amount,
  };
  return { ...payment, ...shaped, payment_id: id };
}

async function statementEntries(db: Knex, filter: StatementFilter): Promise<StatementEntry[]> {
  const days = daysOf(filter);
  // Both queries share this filter. Without `types` nothing is narrowed, while an empty list
  // matches no row at all.
  const chosen = (query: Knex.QueryBuilder) => {
    query.modify(ofParty(filter.partyId));
    if (filter.types) query.whereIn("type", filter.types);
  };
  const vouchers = await liveVouchers(db).modify(chosen).modify(onLocalDays("voucher_date", days));
  // `unallocated` is computed by the query and is no column of the payment, so it has to be
  // selected beside `m.*`.
  const datedPayments: OpenPayment[] = await payments(db)
    .modify(chosen)
    .modify(onLocalDays(paymentDate, days))
    .select("m.*", db.raw(`${money(advancedAmount)} as unallocated`));
  const entries: Omit<StatementEntry, "party">[] = [...vouchers, ...datedPayments.map(asVoucher)];

  const partyIds = entries.map((entry) => entry.party_id);
  const partyOf = await lookUp<PartyRow>(db, "party", partyIds);
  // The time is worked out once for each entry, not at each comparison. An entry without a voucher
  // date sorts by its creation, and one with no readable time counts as 0 and so comes last. The
  // sort is stable: at equal times vouchers stay ahead of payments.
  return entries
    .map((entry) => ({ entry, time: toLocalTime(entry.voucher_date || entry.created_at)?.valueOf() ?? 0 }))
    .sort((first, second) => second.time - first.time)
    .map(({ entry }) => ({ ...entry, party: partyOf(entry.party_id) }) as StatementEntry);
}

/** The vouchers and payments from which a statement is picked, newest first. */
export const getStatementVouchers = operation<StatementFilter | undefined, StatementEntry[]>({
  schema: Joi.object({ ...listFilterFields, types: Joi.array().items(Joi.string()) })
    .unknown()
    .empty(null),
  success: "Successfully retrieved statement vouchers",
  failure: "Error fetching statement vouchers",
  run: (filter = {}, { db }) => statementEntries(db, filter),
});

/** Any choice that names no days counts as today. */
function statementDays({ selectorDate = "", dateRange }: StatementRequest): DayRange {
  // A choice other than "custom" makes this false, and the chain below moves on to the named
  // periods.
  const custom = selectorDate === "custom" && daysOf({ startDate: dateRange?.start, endDate: dateRange?.end });
  // The own-property test keeps inherited names such as "toString" from passing as periods. With
  // weeks from Monday, "current-week" on 2026-12-06 gives 2026-11-30 to 2026-12-06.
  const named = Object.hasOwn(periodLabels, selectorDate) && periodDays(selectorDate, "monday");
  return custom || named || { firstDay: today(), lastDay: today() };
}

/**
 * Rows arrive under several sets of field names, and the first filled one wins. Because `||` is
 * used, an empty text or a 0 also gives way to the next name. For example, `{ id: 7, no: "INV/7",
 * amount: "5000" }` becomes voucherId 7, invoiceNumber "INV/7", total 5000 and type
 * "sales_invoice". An unallocated amount of 0 turns undefined and so drops out of the JSON.
 */
function sentRow(row: StatementRow) {
  const type = row.type || "sales_invoice";
  return {
    id: row.id,
    voucherId: row.voucherId || row.id,
    invoiceNumber: row.no || row.invoiceNumber || "",
    invoiceDate: row.voucher_date || row.invoiceDate || row.date,
    total: toNumber(row.amount || row.total),
    paid_amount: toNumber(row.paid_amount),
    status: row.status,
    voucherType: type,
    paymentId: row.paymentId || row.payment_id,
    type,
    unallocated: toNumber(row.unallocated) || undefined,
  };
}

/** `data` is the address of the document. */
interface ServerStatement {
  data?: string;
  message?: string;
}

async function requestStatement({ server, logger }: Backend, headers: Record<string, string>, data: object) {
  const request = { method: "POST", url: "voucher/invoices", headers, data, timeout: getSyncTimeoutMs() };
  logger.info(`Calling API: ${request.url}`);
  let answer: unknown;
  let refusalStatus: number | undefined;
  try {
    answer = await server.axiosRequest(request);
  } catch (error) {
    // An error without a status carries no answer of the server, for instance when the connection
    // was refused. It goes on unchanged, so that its own reason reaches the caller. A refusal with
    // a status continues below, because its body may hold the message.
    if (!(error instanceof RequestError && error.status)) throw error;
    answer = error.responseData;
    refusalStatus = error.status;
  }
  // This holds for successes and refusals alike: a body that is no record, such as an HTML page,
  // has neither address nor message to offer.
  if (!isRecord(answer)) {
    logger.error(`Invalid JSON response: ${String(answer)}`);
    throw new Error("Server returned invalid JSON response");
  }
  // A successful answer stays out of the log: whoever has its address can read the statement.
  if (!refusalStatus) return answer as ServerStatement;
  logger.info(`API status: ${refusalStatus}`);
  logger.info(`API response: ${JSON.stringify(answer)}`);
  // The server's own words come first, such as "Party not found."; without them a status of 500
  // reads "Server error: 500".
  throw new Error(String(answer.message || `Server error: ${refusalStatus}`));
}

/** Has the server draw a party's statement. Nothing is stored or queued, so it works only online. */
export const generateVoucherStatement = operation<StatementRequest, ServerStatement>({
  success: "generateVoucherStatement",
  failure: "Error generating statement",
  logAs: "Error generating voucher statement:",
  async run(request, { backend, db }) {
    const { logger } = backend;
    // A missing selection counts as an empty one, and the server is still asked.
    const rows = request.selectedVouchers ?? [];
    logger.info(
      `generate-voucher-statement called, partyId: ${request.partyId}, selectedVouchers count: ${rows.length}`,
    );

    const config = await readAppConfig(backend, db);
    if (!config) throw new Error("App config not found - please login again");
    // The log learns whether there is a token, not the token itself. For the same reason the
    // header that carries it is built apart from the logged payload.
    logger.info(`token found: ${config.token ? "yes" : "no"}, tenantId: ${config.tenant_id}`);
    if (!config.token) throw new Error("Token missing in app config");

    const { firstDay: start, lastDay: end } = statementDays(request);
    logger.info(`start: ${start}, end: ${end}`);
    // Any `app_flavor` but the one compared here, a missing one included, is sent as the other.
    const body = {
      selected_vouchers: rows.map(sentRow),
      party_id: request.partyId,
      start,
      end,
      app_flavor: request.app_flavor === "vestramolin" ? "vestramolin" : "zentrova",
    };
    logger.info(`API payload: ${JSON.stringify(body)}`);
    const headers = { Authorization: `Bearer ${config.token}`, "X-Tenant": String(config.tenant_id) };
    return requestStatement(backend, headers, body);
  },
});
