/*
 * Checks how the rows of a list are merged and ordered, comparing mostly by id. The helpers build
 * rows with no more than an id and dates, cast to the full types.
 */
import { expect, test } from "vitest";
import type { LightServiceInvoice, LightVoucher } from "#shared/records/index.ts";
import { moveRecordToFront } from "#ui/core/kit/table/arrange.ts";
import { mergeServiceInvoices, withNewest } from "./rows.ts";

/**
 * The hour is fixed, so only the day decides which row is newer.
 */
const dated = (id: number, day = "2026-03-01") => ({ id, voucher_date: day, created_at: `${day} 10:00:00` });
const rowsOf = (...ids: number[]) => ids.map((id) => dated(id) as LightVoucher);
const idsOf = (rows: readonly LightVoucher[]) => rows.map(({ id }) => id);

test("service invoices of the period join the stored rows once, newest first", () => {
  // Invoice 1 is stored already, 2 falls on the last day of March and 3 on the day before its
  // first, so March gains only 2. Without a range 3 joins as well, last because it is oldest.
  const invoices = [dated(1), dated(2, "2026-03-31"), dated(3, "2026-02-28")] as LightServiceInvoice[];
  const march = mergeServiceInvoices(rowsOf(1), invoices, { firstDay: "2026-03-01", lastDay: "2026-03-31" });
  expect(march).toMatchObject([{ id: 2, is_service: 1, paid_amount: 0 }, { id: 1 }]);
  expect(idsOf(mergeServiceInvoices(rowsOf(1), invoices, null))).toEqual([2, 1, 3]);
});

test("a later reading of the newest rows adds and drops rows without doubling any", () => {
  expect(idsOf(withNewest(rowsOf(5, 4, 3, 2, 1), rowsOf(6, 5, 3)))).toEqual([6, 5, 3, 2, 1]);
});

test("a notified record comes first, when the list holds it", () => {
  expect(idsOf(moveRecordToFront(rowsOf(3, 2, 1), 1))).toEqual([1, 3, 2]);
  expect(idsOf(moveRecordToFront(rowsOf(3, 2), 1))).toEqual([3, 2]);
});
