// A membership keeps the terms that it was sold on, in its `metadata`: the catalogue may change under it.

import type { AddonRow, SubscriptionItemInput } from "../records/index.ts";
import { parseRecord } from "../values/json.ts";
import { toNumber } from "../values/money.ts";
import { checkInterval, LARGEST_PLAN_COUNT, type PlanTerms, planLineOf } from "./cycles.ts";

/** What a line's product said when it was sold, in the product's own shape. A setup fee has no terms. */
interface ItemTerms {
  plan?: PlanTerms | null;
  addon?: Pick<AddonRow, "type"> | null;
  /** The catalogue's, which a line follows when it is corrected there. */
  tax_code?: string | null;
}

/** By the product's id. */
export type SoldTerms = Record<string, ItemTerms>;

type Line = Pick<SubscriptionItemInput, "type" | "product_id">;

/** The terms of a plan alone, if they can be billed. */
export function soundPlan(value: unknown): PlanTerms | undefined {
  const plan = parseRecord(value) as PlanTerms | null;
  try {
    checkInterval(plan);
  } catch {
    return undefined;
  }
  const { interval, interval_unit, expires_after } = plan;
  // A made-up plan of a million bills would keep the server busy for good.
  const bills = Math.min(toNumber(expires_after), LARGEST_PLAN_COUNT);
  return { interval: Number(interval), interval_unit, expires_after: bills };
}

function soundTerms({ type }: Line, value: unknown): ItemTerms | undefined {
  const terms = parseRecord(value);
  const tax = typeof terms?.tax_code === "string" && { tax_code: terms.tax_code };
  if (type === "plan") {
    const plan = soundPlan(terms?.plan);
    return plan && { plan, ...tax };
  }
  const recurs = parseRecord(terms?.addon)?.type;
  return type === "addon" && (recurs === "recurring" || recurs === "one-time")
    ? { addon: { type: recurs }, ...tax }
    : undefined;
}

/** What a membership notes of each of its lines, or else what the catalogue says of the product now. */
export function soldTermsOf(
  lines: readonly Line[],
  metadata: unknown,
  catalogueOf: (productId: number) => unknown,
): SoldTerms {
  const noted = parseRecord(parseRecord(metadata)?.sold_terms) ?? {};
  return Object.fromEntries(
    lines.flatMap((line) => {
      const id = line.product_id;
      const terms = soundTerms(line, noted[id]) ?? soundTerms(line, catalogueOf(id));
      return terms ? [[id, terms]] : [];
    }),
  );
}

/** The `metadata` of a membership with these terms. */
export function noteTerms(metadata: unknown, sold_terms: SoldTerms) {
  return { ...parseRecord(metadata), sold_terms };
}

/** The plan that sets a membership's cycles. */
export function soldPlan(lines: readonly Line[], terms: SoldTerms): PlanTerms {
  const plan = terms[planLineOf(lines).product_id]?.plan;
  checkInterval(plan);
  return plan;
}

/** What is charged again at each renewal: the plan and the recurring add-ons. */
export function isRecurring({ type, product_id }: Line, terms: SoldTerms): boolean {
  return type === "plan" || (type === "addon" && terms[product_id]?.addon?.type === "recurring");
}
