import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { LightVoucher, VoucherListRequest } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { readInChunks } from "#ui/core/store/readInChunks.ts";

/** Enough for the month of most businesses, which then need no second read. */
const FIRST_ROWS = 1000;

async function readPage(request: VoucherListRequest) {
  const answer = await dataOf(api.getSalesOrder({ ...request, light: true }));
  return { rows: answer.rows ? unpackRows(answer.rows) : [], count: answer.count ?? 0, summary: answer.summary };
}

const readAllRows = (request: VoucherListRequest, latestRequest: () => string | undefined) =>
  readInChunks(async (page) => (await readPage({ ...request, page, rowsOnly: true })).rows, latestRequest);

const options = {
  logAs: "Error while fetching voucher",
  failure: "Unable to retrieve sales. Please try again later.",
  watches: ["voucher", "payment", "party"],
} as const;

/** What a list opens with: the newest rows of the period, the number of all its rows, and its summary. */
export const newestVouchers = querySlice(
  "voucher",
  "voucher/getAllVoucher",
  (request: VoucherListRequest) => readPage({ ...request, page: { offset: 0, limit: FIRST_ROWS } }),
  options,
);

/** The newest vouchers that match, of all time: for the list beside a voucher, and to tell whether there are any. */
export const sideListVouchers = querySlice(
  "sideListVouchers",
  "voucher/search",
  async (request: Pick<VoucherListRequest, "types" | "search" | "page">) =>
    (await readPage({ ...request, countLines: true, rowsOnly: true })).rows,
  options,
);

/** Every row of a period that holds more than those. */
export const periodVouchers = querySlice(
  "periodVouchers",
  "voucher/getPeriodVouchers",
  (request: VoucherListRequest, { getState }): Promise<LightVoucher[]> =>
    readAllRows(request, () => periodVouchers.select(getState()).requestId),
  options,
);

/** The profit on each voucher of a period, by its id. It takes as long as the rows, so it is read only for a filter. */
export const voucherProfits = querySlice(
  "voucherProfits",
  "voucher/getProfits",
  async (request: VoucherListRequest, { getState }): Promise<ReadonlyMap<number, number>> => {
    const rows = await readAllRows({ ...request, withProfit: true }, () => voucherProfits.select(getState()).requestId);
    return new Map(rows.map(({ id, profit }) => [id, profit ?? 0]));
  },
  options,
);
