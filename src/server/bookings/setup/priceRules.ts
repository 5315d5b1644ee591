/*
 * Stores the price rules of a block and serves the routes to list, add, change and delete them.
 * `saveRule` is the one place that writes a rule, for new, edited and trimmed ones alike, with its
 * lists held as JSON text. After a rule is entered or changed by a route, `keepBlock` runs within
 * `changeBooks`. A rule with an empty slot list applies to the whole block.
 */
import { z } from "zod";
import type { Block, PriceRule } from "#shared/records/bookings.ts";
import { changeBooks } from "../../frame/books/books.ts";
import type { Database } from "../../frame/database.ts";
import { flagField, idField, optionalText } from "../../frame/fields.ts";
import { invalid, notFound } from "../../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../../frame/route.ts";
import { priceField } from "../fields.ts";
import { requireBlock } from "./reads.ts";
import { keepBlock } from "./slotProducts.ts";

/**
 * Null and an empty list both fail the check for `custom_days`; the other types need no days.
 */
const ruleField = z
  .object({
    slot_ids: z.array(idField).nullable().default(null),
    rule_type: z.enum(["weekdays", "weekends", "holidays", "custom_days"]),
    days_of_week: z.array(z.int().min(1).max(7)).nullable().default(null),
    price: priceField,
    label: optionalText,
    is_active: flagField.default(true),
  })
  .refine((rule) => rule.rule_type !== "custom_days" || rule.days_of_week?.length, {
    path: ["days_of_week"],
    message: "Choose at least one day",
  });

/** Adds a rule, or replaces the one with its id. */
export function saveRule(db: Database, block: Block, rule: Omit<PriceRule, "id"> & { id?: number }): PriceRule {
  // Null and an empty list both end up as an empty list, and [1, 1, 2] becomes [1, 2]. An empty
  // list passes the check below, which is how a rule for the whole block gets through.
  const slotIds = [...new Set(rule.slot_ids)];
  if (!slotIds.every((id) => block.block_slots.some((slot) => slot.id === id))) {
    throw invalid("A price rule can name only slots of its own block.");
  }
  // `REPLACE` writes the whole row anew, so callers must pass a complete rule and not just the
  // changed fields.
  const { id } = db.one<{ id: number }>(
    `REPLACE INTO block_price_rules (id, block_id, slot_ids, rule_type, days_of_week, price, label, is_active)
      VALUES (:id, :blockId, :slotIds, :rule_type, :days, :price, :label, :isActive) RETURNING id`,
    {
      id: rule.id ?? null,
      blockId: block.id,
      slotIds: JSON.stringify(slotIds),
      rule_type: rule.rule_type,
      days: JSON.stringify(rule.days_of_week ?? []),
      price: rule.price,
      label: rule.label,
      isActive: Number(rule.is_active),
    },
  );
  return findRule(requireBlock(db, block.id), id);
}

const removeRule = (db: Database, id: number) => db.run("DELETE FROM block_price_rules WHERE id = ?", id);

/** A rule goes with its last slot: left without any, it would price the whole block. */
export function dropSlotFromRules(db: Database, block: Block, slotId: number): void {
  for (const rule of block.price_rules) {
    // Rules for the whole block have an empty list, so they are skipped here and stay.
    if (!rule.slot_ids?.includes(slotId)) continue;
    // When slot 1 goes, a rule for [1, 2] is saved with [2], and a rule for [1] is removed.
    const slot_ids = rule.slot_ids.filter((id) => id !== slotId);
    if (slot_ids.length > 0) saveRule(db, block, { ...rule, slot_ids });
    else removeRule(db, rule.id);
  }
}

/**
 * Searches only the given block's rules, so the id of another block's rule is answered as not
 * found.
 */
function findRule(block: Block, id: number): PriceRule {
  const rule = block.price_rules.find((each) => each.id === id);
  if (!rule) throw notFound("Price rule");
  return rule;
}

const blockOf = ({ db, pathId }: BusinessCall) => requireBlock(db, pathId("blockId"));

function enterRule(call: BusinessCall, block: Block, rule: Parameters<typeof saveRule>[2]) {
  const block_price_rule = saveRule(call.db, block, rule);
  changeBooks(call, (books) => keepBlock(books, block.id));
  return { block_price_rule };
}

/**
 * Lays the body over the stored rule. The status route sends only `is_active`, so the rest is
 * kept. A full edit has the schema's defaults filled in, so leaving out `slot_ids` there resets
 * the rule to the whole block. The schemas pass no id on, so the stored id stays and `saveRule`
 * replaces that row.
 */
function changeRule(call: BusinessCall & { body: Partial<PriceRule> }) {
  const block = blockOf(call);
  return enterRule(call, block, { ...findRule(block, call.pathId()), ...call.body });
}

export const priceRuleRoutes = [
  businessRoute("GET blocks/:blockId/price-rules", {}, (call) => ({ block_price_rules: blockOf(call).price_rules })),

  businessRoute("POST blocks/:blockId/price-rules", { body: ruleField }, (call) =>
    enterRule(call, blockOf(call), call.body),
  ),

  businessRoute("PUT blocks/:blockId/price-rules/:id", { body: ruleField }, changeRule),

  businessRoute("PUT blocks/:blockId/price-rules/status/:id", { body: z.object({ is_active: flagField }) }, changeRule),

  businessRoute("DELETE blocks/:blockId/price-rules/:id", { notForStaff: true }, (call) => {
    // Finding the rule in its block first matters, since `removeRule` deletes by id alone.
    removeRule(call.db, findRule(blockOf(call), call.pathId()).id);
    return { message: "Price Rule deleted successfully" };
  }),
];
