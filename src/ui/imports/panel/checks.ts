// What the page checks beyond the rules of single rows, and how each kind counts its valid and invalid items.

import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import type { CsvTable } from "#shared/files/csv.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import {
  addError,
  type CheckedRow,
  checkRows,
  checkVouchers,
  type ImportErrorRow,
  isValid,
} from "#shared/imports/rows.ts";
import { leadHasPhoneMessage, partyHasPhoneMessage, unknownProductMessage } from "#shared/imports/templates.ts";
import type { TaxRow } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import {
  membershipWarnings,
  partyWarnings,
  productWarnings,
  type StoredParty,
  type StoredPlan,
  type StoredProduct,
  untaxedWarnings,
  type Warning,
} from "./warnings.ts";

/**
 * `total` counts rows, but an item depends on the kind: for memberships `validCount` counts
 * subscription numbers, otherwise rows.
 */
export interface CheckResult {
  total: number;
  validCount: number;
  invalidCount: number;
  errors: ImportErrorRow[];
  /** The records that would be imported. */
  recordCount: number;
  /**
   * Can be true with invalid items: party files pass if leads are the only conflict, voucher files
   * if one voucher is whole.
   */
  mayProceed: boolean;
  /** The phone numbers of rows that are otherwise right, and belong to a lead. */
  leadPhones?: string[];
  warnings?: Warning[];
}

/**
 * Leaving out `cells` lets rows of any kind go through the same counting functions, which read
 * only the errors.
 */
type Row = Omit<CheckedRow<ImportKind>, "cells">;

/** The result of a file that goes only if all of it is valid. */
function resultFor(rows: Row[], errors: ImportErrorRow[], validCount: number, invalidCount: number): CheckResult {
  return {
    total: rows.length,
    validCount,
    invalidCount,
    errors,
    recordCount: validCount,
    mayProceed: invalidCount === 0,
  };
}

const errorsOf = (rows: Row[]) => rows.flatMap((row) => row.errors);

function resultOf(rows: Row[]): CheckResult {
  // Reads the rows as they stand, so call it after the last `addError`.
  const validCount = rows.filter(isValid).length;
  return resultFor(rows, errorsOf(rows), validCount, rows.length - validCount);
}

function repeated(values: string[]): Set<string> {
  // Blanks are dropped before grouping. Looking one up later gives undefined, hence NaN, which is
  // not above 1. So `7, 7, blank, blank` yields only `7`.
  const groups = Map.groupBy(values.filter(Boolean), (value) => value);
  return new Set(values.filter((value) => Number(groups.get(value)?.length) > 1));
}

export function checkProductFile(
  table: CsvTable,
  products: readonly StoredProduct[],
  taxList: readonly TaxRow[],
): CheckResult {
  const rows = checkRows("product", table);
  // Warnings stand beside the result and don't affect whether the file may go.
  return { ...resultOf(rows), warnings: productWarnings(rows, products, taxList) };
}

/** Conflicts with leads alone do not bar the way: the user is asked again. */
export function checkPartyFile(table: CsvTable, leadMobiles: Set<string>, allowLeadConversion: boolean): CheckResult {
  const rows = checkRows("party", table);
  // Must be taken before the lead errors are added below, otherwise a lead's number alone would
  // bar the file.
  const mayProceed = rows.every(isValid);
  // Also picked before marking. Rows with other errors are left out, so their numbers are not
  // offered for conversion.
  const ofLeads = rows.filter((row) => isValid(row) && leadMobiles.has(row.cells.phone_number));
  if (!allowLeadConversion) for (const row of ofLeads) addError(row, "phone number", leadHasPhoneMessage);
  // `mayProceed` has to follow the spread, to replace the stricter value from `resultOf`. A number
  // on several rows is listed once.
  return { ...resultOf(rows), mayProceed, leadPhones: [...new Set(ofLeads.map((row) => row.cells.phone_number))] };
}

/** One bad row spoils its voucher, and the other vouchers may still go. */
export function checkVoucherFile(
  table: CsvTable,
  type: VoucherType,
  books: { parties: readonly StoredParty[]; products: readonly StoredProduct[]; taxList: readonly TaxRow[] },
): CheckResult {
  // Returns the rows grouped by voucher, with errors added where they don't fit together.
  const vouchers = checkVouchers(checkRows("voucher", table), type);
  const valid = vouchers.filter((rows) => rows.every(isValid));
  // Only rows of whole vouchers are searched for warnings, since the others won't be imported.
  const rows = valid.flat();
  const validCount = rows.length;
  // Right rows in a spoiled voucher count as invalid too: of 6 rows with one whole voucher of 2, 4
  // are invalid.
  const invalidCount = table.rows.length - validCount;
  // The spread supplies the total and all errors; the fields after it replace the row-based
  // counts.
  return {
    ...resultOf(vouchers.flat()),
    validCount,
    invalidCount,
    recordCount: valid.length,
    mayProceed: valid.length > 0,
    warnings: [
      ...untaxedWarnings(rows, books.products, books.taxList),
      ...partyWarnings(rows, books.parties, voucherRules[type].side === "sales" ? "customer" : "supplier"),
    ],
  };
}

export function checkMembershipFile(
  table: CsvTable,
  offer: { package?: { code: string | null }; plan?: StoredPlan },
  taxList: readonly TaxRow[],
  parties: readonly StoredParty[],
): CheckResult {
  const rows = checkRows("membership", table);
  // Package and plan belong to the order, not the file, so a missing one marks every row.
  for (const row of rows) {
    if (!offer.package?.code) addError(row, "package_code", "Package Code is required");
    if (!offer.plan?.code) addError(row, "plan_code", "Plan Code is required");
  }
  const twice = repeated(rows.map((row) => row.cells.subscription_number));
  // Kept apart from the rows' own errors, so a repeated row still counts as valid in its group
  // below.
  const duplicates = rows
    .filter((row) => twice.has(row.cells.subscription_number))
    .map(({ line, cells }) => ({
      Line: line,
      Field: "subscription_number",
      Message: `Subscription number ${cells.subscription_number} is duplicated. Subscription numbers should be unique.`,
    }));
  // Object keys that are whole numbers come in ascending order, so the errors follow the
  // subscription numbers, not the file. The default only satisfies the type.
  const groups = Object.values(Object.groupBy(rows, (row) => row.cells.subscription_number)).map((group = []) => group);
  const validCount = groups.filter((group) => group.every(isValid)).length;
  // With duplicates the rows are counted instead of the groups. Rows 1001, 1001 and 1002 make 2
  // valid groups, and 3 - 2 = 1 invalid item keeps the file from going.
  const invalidCount = (twice.size > 0 ? rows : groups).length - validCount;
  const result = resultFor(rows, [...duplicates, ...errorsOf(groups.flat())], validCount, invalidCount);
  // Without a plan there is no price to compare with.
  const ofPlan = offer.plan ? membershipWarnings(rows, offer.plan, taxList) : [];
  return { ...result, warnings: [...ofPlan, ...partyWarnings(rows, parties, "customer")] };
}

export function checkLeadFile(table: CsvTable, productCodes: Set<string>, partyPhones: Set<string>): CheckResult {
  const rows = checkRows("lead", table);
  // Found before the loop, so the first row of a repeated number is marked as well as the later
  // ones.
  const twice = repeated(rows.map((row) => row.cells.mobile));
  for (const row of rows) {
    // Product codes are compared through `matchKey`, mobiles as they stand in the cell. One row
    // can collect several errors and still counts once as invalid.
    const { product_code, mobile } = row.cells;
    if (product_code && !productCodes.has(matchKey(product_code))) addError(row, "product_code", unknownProductMessage);
    if (mobile && partyPhones.has(mobile)) addError(row, "mobile", partyHasPhoneMessage);
    if (twice.has(mobile)) addError(row, "mobile", "Duplicate mobile found in this CSV file");
  }
  return resultOf(rows);
}
