/** The strips of figures above the lists. */

import Joi from "joi";
import type { Knex } from "knex";
import type { TaxRow } from "#shared/records/index.ts";
import { isDay } from "#shared/time/dates.ts";
import { boundedDays, type DayRange, type PeriodBounds, periodDays } from "#shared/time/periods.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { onLocalDays } from "../../db/localDays.ts";
import { operation, Refusal } from "../frame/operation.ts";
import {
  paymentDate,
  payments,
  unallocatedAmount,
  voucherFields,
  vouchersOfAnyType,
} from "../frame/queries/sources.ts";
import { count, countWhere, moneySum, selectTotal, selectTotals, whereChosen } from "../frame/queries/sql.ts";
import { monthlyCollection } from "../memberships/collection.ts";
import { partyBalanceSummary } from "../parties/balance.ts";
import { stockFigures } from "../products/catalogue.ts";

interface MetricsFilter extends PeriodBounds {
  productType?: string | null;
  /** Of the payments or of the parties. */
  type?: string | null;
  /** The business's own; the built-in ones by default. */
  taxes?: readonly TaxRow[];
}

/** Bounds that are no dates set no limit here. */
function rangeOf(bounds: PeriodBounds): DayRange | null {
  const days = boundedDays(bounds);
  // Both ends have to be real days: one bad end drops the whole range, and the figures then cover
  // all time.
  return days && isDay(days.firstDay) && isDay(days.lastDay) ? days : null;
}

function getProductMetrics(db: Knex, filter: MetricsFilter) {
  return stockFigures(db, { type: filter.productType, days: rangeOf(filter), taxes: filter.taxes });
}

async function getPartyMetrics(db: Knex, { type }: MetricsFilter) {
  const summary = await partyBalanceSummary(db, type);
  // Above 0 there is more to collect than to pay: 500 to collect and 200 to pay come to 300, the
  // reverse to -300.
  return { ...summary, netReceivable: subtractMoney(summary.totalToCollect, summary.totalToPay) };
}

async function getPaymentMetrics(db: Knex, filter: MetricsFilter) {
  const chosen = payments(db)
    .modify(whereChosen("m.type", filter.type))
    .modify(onLocalDays(paymentDate, rangeOf(filter)));
  const totals = await selectTotals(chosen, {
    received: moneySum("m.amount"),
    transactions: count,
    outstanding: moneySum(unallocatedAmount),
  });
  // With no payments the average is 0, since 0 / 0 would give NaN. The quotient is not rounded
  // here.
  return { ...totals, averageReceipt: totals.transactions ? totals.received / totals.transactions : 0 };
}

async function getSubscriptionMetrics(db: Knex) {
  // A function, because a knex query is changed by each condition added to it, so every use needs
  // a fresh one. Only vouchers linked in subscription_voucher count.
  const bills = () => vouchersOfAnyType(db).whereIn("v.id", db("subscription_voucher").select("voucher_id"));
  // Read once and put into both months' summaries: members and unpaid renewals are as of now, not
  // as of the month. Here bills and total come from the subscription rows, not from vouchers.
  const standing = {
    ...(await selectTotals(db("subscription"), {
      members: countWhere("is_active = 1"),
      bills: count,
      total: moneySum("grand_total"),
    })),
    ...(await selectTotals(bills().whereRaw(`${voucherFields.unpaid} > 0`), {
      renewalsDueCount: count,
      renewalsDueAmount: moneySum(voucherFields.unpaid),
    })),
  };
  async function summaryOf(month: string) {
    // The month is that of the bill's creation, so what a bill has received counts there, whenever
    // the money came.
    const ofMonth = bills().modify(onLocalDays("v.created_at", periodDays(month, "sunday")));
    return { ...standing, collected: await selectTotal(ofMonth, moneySum(voucherFields.received)) };
  }
  return {
    current: await summaryOf("current-month"),
    previous: await summaryOf("previous-month"),
    collection: await monthlyCollection(db),
  };
}

/**
 * The keys are the scopes that the schema admits and that the result types are built from, so a
 * handler added here needs no other entry.
 */
const metricHandlers = {
  product: getProductMetrics,
  party: getPartyMetrics,
  payment: getPaymentMetrics,
  subscription: getSubscriptionMetrics,
};

type MetricsScope = keyof typeof metricHandlers;

/** The figures of a scope, tagged with it so that the caller can tell which it has. */
type Metrics = {
  [Scope in MetricsScope]: { scope: Scope } & Awaited<ReturnType<(typeof metricHandlers)[Scope]>>;
}[MetricsScope];

export const getMetrics = operation({
  schema: Joi.object({ scope: Joi.valid(...Object.keys(metricHandlers)).required() })
    .unknown()
    .required(),
  invalid: () => new Refusal("Unsupported metrics scope"),
  success: "Metrics retrieved",
  failure: "Unable to retrieve metrics",
  // The scope is taken off, so that the handler gets the filters alone, and put back on the
  // answer. The cast is needed because TypeScript cannot tie the handler picked by a scope to that
  // scope's own result.
  run: async ({ scope, ...filter }: MetricsFilter & { scope: MetricsScope }, { db }) =>
    ({ scope, ...(await metricHandlers[scope](db, filter)) }) as Metrics,
});
