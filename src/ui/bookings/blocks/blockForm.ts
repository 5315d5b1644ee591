/*
 * Turns a block into form values, checks them and turns them back into the fields that are sent.
 * The form carries the inputs of both seat types side by side, and the checks and the payload pick
 * those of the chosen type. The dialog uses the functions around a save, and the store runs a
 * stored block through the same conversion before an update, so both sides produce fields of the
 * same shape.
 */
import type { FormErrors } from "@mantine/form";
import type { Block, BlockRow, SeatType } from "#shared/records/bookings.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { toNumber } from "#shared/values/money.ts";
import type { TypedNumber } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";
import { type GridFields, type GridForm, gridFieldsOf, gridFormOf, gridSizeOf, sideRule } from "../seats/grid.ts";

/** What the form sends: the grid of a block with seats, or the prices of one without. */
export type BlockFields = Pick<BlockRow, "name" | "description" | "block_seat_type" | "tax_code" | "is_tax_included"> &
  Partial<GridFields & { block_price: number; per_person_cost: number }>;

export const seatTypes = [
  { value: "fixed_seats", label: "Fixed Seats" },
  { value: "no_seats", label: "No Seats" },
] as const;

/**
 * Number inputs may hold an empty string while nothing is typed, which is why the required checks
 * compare with "" and the payload converts. Because both types' fields live here, switching the
 * type back and forth loses no typed value.
 */
export interface BlockForm extends GridForm {
  name: string;
  description: string;
  block_seat_type: SeatType;
  block_price: TypedNumber;
  per_person_cost: TypedNumber;
  tax_code: string;
  is_tax_included: number;
}

/**
 * Without a block this gives the defaults: fixed seats, tax included and the given tax code. A
 * stored block price of 0 is kept by ??, whereas || turns a per person cost of 0 into an empty
 * input, as that cost is optional.
 */
export function blockFormOf(block: Block | undefined, defaultTax = ""): BlockForm {
  return {
    name: block?.name ?? "",
    description: block?.description ?? "",
    block_seat_type: block?.block_seat_type ?? "fixed_seats",
    ...gridFormOf(block?.block_seats ?? []),
    block_price: block?.block_price ?? "",
    per_person_cost: block?.per_person_cost || "",
    tax_code: block ? block.tax_code : defaultTax,
    is_tax_included: block?.is_tax_included ?? 1,
  };
}

/**
 * Expects the edited block to be left out of others already. Names are compared by their keys, and
 * a name whose key is empty counts as missing.
 */
function nameFault(name: string, others: readonly Block[]): string | null {
  if (!matchKey(name)) return translate("Block name is required");
  return others.some((other) => matchKey(other.name) === matchKey(name))
    ? translate("Block name already exists")
    : null;
}

/** Only the fields of the chosen seat type count. */
export function blockFaults(form: BlockForm, others: readonly Block[]): FormErrors {
  // A null entry means that the field has no fault.
  const common = { name: nameFault(form.name, others), tax_code: form.tax_code ? null : translate("Select Tax") };
  if (form.block_seat_type === "no_seats") {
    // Only an empty input is a fault, so a price of 0 passes.
    return { ...common, block_price: form.block_price === "" ? translate("Block price required") : null };
  }
  return {
    ...common,
    rows: sideRule(translate("Rows required"), translate("Maximum 25 rows allowed"))(form.rows),
    columns: sideRule(translate("Columns required"), translate("Maximum 25 columns allowed"))(form.columns),
    seat_price: form.seat_price === "" ? translate("Seat price required") : null,
  };
}

/** Whether saving would do away with the block's seats or its seat type. */
export function changesLayout(block: Block, form: BlockForm): boolean {
  if (form.block_seat_type !== block.block_seat_type) return true;
  const { rows, columns } = gridSizeOf(block.block_seats);
  // The inputs may hold text, hence Number. For a stored grid of 5 by 8, the values "5" and 8 are
  // no change, while 6 and 8 are one. A block that stays without seats has no grid to compare and
  // gives false.
  return form.block_seat_type === "fixed_seats" && (Number(form.rows) !== rows || Number(form.columns) !== columns);
}

/**
 * Leaves out the other type's fields entirely, so values typed before switching the seat type are
 * not sent.
 */
export function buildBlockPayload(form: BlockForm): BlockFields {
  const { name, description, block_seat_type, tax_code, is_tax_included } = form;
  const prices =
    block_seat_type === "fixed_seats"
      ? gridFieldsOf(form)
      : { block_price: toNumber(form.block_price), per_person_cost: toNumber(form.per_person_cost) };
  return { name, description, block_seat_type, tax_code, is_tax_included, ...prices };
}
