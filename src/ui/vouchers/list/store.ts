import { unpackRows } from "#shared/packedRows.ts";
import type { LightVoucher, VoucherListRequest } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import type { ActionTools } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/** Enough for the month of most businesses, which then need no second read. */
const FIRST_ROWS = 1000;

/** One answer with a long history would swell the back end and hold up every other operation. */
const CHUNK_ROWS = 5000;

async function readPage(request: VoucherListRequest, offset: number, limit: number) {
  const answer = await dataOf(api.getSalesOrder({ ...request, light: true, page: { offset, limit } }));
  return { rows: answer.rows ? unpackRows(answer.rows) : [], count: answer.count ?? 0, summary: answer.summary };
}

async function readAllRows(request: VoucherListRequest, { getState }: ActionTools): Promise<LightVoucher[]> {
  const latestRead = () => periodVouchers.select(getState()).requestId;
  const thisRead = latestRead();
  // A voucher that arrives between two chunks shifts the rest by one, so rows are gathered by id.
  const gathered = new Map<number, LightVoucher>();
  for (let offset = 0; ; offset += CHUNK_ROWS) {
    const { rows } = await readPage({ ...request, rowsOnly: true }, offset, CHUNK_ROWS);
    for (const row of rows) gathered.set(row.id, row);
    // The answer of a read that has been overtaken is dropped, so it need not be finished.
    if (rows.length < CHUNK_ROWS || latestRead() !== thisRead) return [...gathered.values()];
  }
}

const options = {
  logAs: "Error while fetching voucher",
  failure: "Unable to retrieve sales. Please try again later.",
  watches: ["voucher", "payment", "party"],
} as const;

/** What a list opens with: the newest rows of the period, the number of all its rows, and its summary. */
export const newestVouchers = querySlice(
  "voucher",
  "voucher/getAllVoucher",
  (request: VoucherListRequest) => readPage(request, 0, FIRST_ROWS),
  options,
);

/** Every row of a period that holds more than those. */
export const periodVouchers = querySlice("periodVouchers", "voucher/getPeriodVouchers", readAllRows, options);
