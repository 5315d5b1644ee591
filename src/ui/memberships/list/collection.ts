import dayjs from "dayjs";
import { toLocalTime } from "#shared/dates.ts";
import type { Collection } from "#shared/memberships/dues.ts";
import { fromPaise, toPaise } from "#shared/money.ts";

/** An amount, and from how many memberships it comes. */
function figureOf(paise: number[]) {
  return { amount: fromPaise(paise.reduce((sum, each) => sum + each, 0)), memberships: paise.filter(Boolean).length };
}

/** What the memberships bring in this month, with or without what fell due in earlier ones. */
export function summariseMembershipCollection(memberships: readonly Collection[], { includePastDues = false } = {}) {
  const [first, last] = [dayjs().startOf("month").valueOf(), dayjs().endOf("month").valueOf()];
  const bills = memberships.flatMap(({ counted_on, counted_total, counted_paid }) => {
    const time = toLocalTime(counted_on)?.valueOf();
    if (time === undefined || time > last || (time < first && !includePastDues)) return [];
    const total = toPaise(counted_total);
    return [{ total, paid: Math.min(total, toPaise(counted_paid)) }];
  });
  return {
    pending: figureOf(bills.map(({ total, paid }) => total - paid)),
    expected: figureOf(bills.map(({ total }) => total)),
    collected: figureOf(bills.map(({ paid }) => paid)),
  };
}
