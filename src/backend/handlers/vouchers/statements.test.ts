/*
 * Exercises the statement operation from terminal to finished PDF. A terminal is installed on a
 * test server, the statement is asked for through the backend's api, and the document at the
 * answered address is downloaded and read as text, page by page. The second test covers the two
 * ways to fail: the server refuses, or no connection comes about.
 */
import { getDocument } from "pdfjs-dist/legacy/build/pdf.mjs";
import { afterEach, expect, test, vi } from "vitest";
import type { StatementRow } from "#shared/records/index.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { startBusiness } from "#testing/terminal.ts";

afterEach(() => vi.useRealTimers());

async function onlineTerminal() {
  const server = await startBusiness();
  const { config } = await server.installTerminal();
  return createTestBackend({ appConfig: config, config: { apiUrl: server.url } });
}

async function pageTexts(address = ""): Promise<string[]> {
  const pdf = await getDocument({ data: await (await fetch(address)).arrayBuffer() }).promise;
  // Pages are read in parallel, but Promise.all keeps their order, so the first text belongs to
  // page 1. pdf.js counts pages from 1, hence the added one.
  const pages = Array.from({ length: pdf.numPages }, async (_, index) => {
    const { items } = await (await pdf.getPage(index + 1)).getTextContent();
    return items.map((item) => ("str" in item ? item.str : "")).join("");
  });
  return Promise.all(pages);
}

const invoice = (id: number): StatementRow => ({
  id,
  no: `INV/${id}`,
  amount: "5000",
  paid_amount: 1000,
  status: "Partially Paid",
  voucher_date: "2026-12-01",
});

test("the server draws the picked entries over as many pages as they need, with their balance", async () => {
  const { api, logger } = await onlineTerminal();
  // Faking Date alone leaves timers and network traffic running. This day is a Sunday, so a week
  // that starts on Monday runs from 30 November to 6 December.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-12-06T10:00:00+05:30") });
  // Forty invoices with 4,000 open make 1,60,000. The unpaid return takes off 5,000, and the
  // payment, which has no unallocated part, changes nothing: 1,55,000.
  const selectedVouchers = [
    ...Array.from({ length: 40 }, (_, index) => invoice(index + 1)),
    { ...invoice(41), type: "sales_return", paid_amount: 0 },
    { ...invoice(42), type: "payment_in" },
  ];
  const request = { selectedVouchers, partyId: 1, selectorDate: "current-week" };
  const { data: address } = dataOf(await api.generateVoucherStatement(request));

  // The empty rest asserted below proves that there are exactly two pages.
  const [first, last, ...more] = await pageTexts(address);
  expect(first).toContain("30 Nov 2026 – 06 Dec 2026");
  expect(first).toContain("Walk-in");
  expect(last).toMatch(/INV\/42.*Balance due\s*₹1,55,000\.00/);
  expect(more).toEqual([]);
  expect(JSON.stringify(logger)).not.toContain(address);
});

test("a refusal and a dead line are answered as failures with their reason", async () => {
  const request = { selectedVouchers: [invoice(1)], partyId: 42 };
  const failure = { success: false, message: "Error generating statement" };
  const online = await onlineTerminal();
  expect(await online.api.generateVoucherStatement(request)).toEqual({ ...failure, data: "Party not found." });
  const offline = await createTestBackend();
  expect(await offline.api.generateVoucherStatement(request)).toMatchObject({
    ...failure,
    data: expect.stringContaining("ECONNREFUSED"),
  });
});
