/*
 * Checks receipt printing from the text on the page to the bytes or the page that the printer is
 * given. The counter helper runs the real snapshot script against a document with one element, so
 * the script's own checks are tested too. Each test then looks at the recorded raw jobs, the
 * printPage calls or the answer: a raw job where it is possible, a page where it fails or does not
 * apply, and neither where the request is refused.
 */
import { existsSync } from "node:fs";
import { runInNewContext } from "node:vm";
import { expect, test } from "vitest";
import { backendWithPrinters } from "#testing/printing.ts";
import { estimatePageHeightMicrons } from "../../printing/receipts/receiptPage.ts";

/**
 * The element is found only under the default id, so another rootId reads as missing. Its
 * scrollHeight must stay above 0, since the script would otherwise call getBoundingClientRect,
 * which it lacks.
 */
function counter(text: string, printers = ["Office", "Counter"], platform?: NodeJS.Platform) {
  const terminal = backendWithPrinters(printers, platform);
  const root = { innerText: text, outerHTML: `<div>${text}</div>`, scrollHeight: 100 };
  const document = { getElementById: (id: string) => (id === "thermal-print-root" ? root : null) };
  terminal.shell.runInPage = async (script) => runInNewContext(script, { document });
  return terminal;
}

/**
 * Non-ASCII text would become UTF-8 here, so the expected lines are written in their ASCII
 * replacements.
 */
const hex = (text: string) => Buffer.from(text).toString("hex");
const setUp = (font: string) => `1b401b61001b4d${font}1d21001b20001b45001b47001b331e`;
const plain = (line: string) => `${hex(line)}0d0a`;
/**
 * Bold is switched off again before the line end, so a heading cannot carry its weight into the
 * next line.
 */
const heading = (line: string) => `1b4501${hex(line)}1b45000d0a`;

test("a raw receipt goes to the default printer as exactly these bytes", async () => {
  // Counter is second in the list, so its name in the answer shows that the printer marked as
  // default wins over the first.
  const { ele, jobs, printPage } = counter(
    "  INVOICE\n-----\r\n# ITEM/QTY/RATE\nCafé “Tea’s” – ½\x1B\x00\t₹ 5 $\nTAX TOTAL\nGRAND TOTAL 5\n",
  );
  expect(await ele.printThermalReceipt({})).toEqual({
    success: true,
    errorType: null,
    mode: "raw",
    printerName: "Counter",
  });
  // Both kinds of line end split the text, the control characters vanish but the tab stays, and
  // the rupee sign becomes "Rs " before the space already there, hence two spaces. TAX TOTAL stays
  // plain while GRAND TOTAL 5 is a heading. The last newline leaves an empty line.
  const lines = [
    heading("  INVOICE"),
    plain("-----"),
    heading("# ITEM/QTY/RATE"),
    plain('Cafe "Tea\'s" - 1/2\tRs  5 $'),
    plain("TAX TOTAL"),
    heading("GRAND TOTAL 5"),
    plain(""),
  ];
  expect(jobs[0]?.bytes.toString("hex")).toBe(`${setUp("00")}${lines.join("")}0a0a0a1d564110`);
  expect(printPage).not.toHaveBeenCalled();
});

test("font B without a cut, to a printer whose name cannot leave its literal", async () => {
  // PowerShell takes the curly ’ for a single quote too, so both marks must come out doubled.
  // Otherwise the name would end early and the rest would run as a command.
  const deviceName = "Ravi's रसीद ₹ ’; Remove-Item $x";
  const { ele, jobs } = counter("INVOICES", [deviceName]);
  await ele.printThermalReceipt({ deviceName, cut: false, rawFont: "b" });
  const [job] = jobs;
  expect(job?.bytes.toString("hex")).toBe(`${setUp("01")}${plain("INVOICES")}0a0a0a`);
  expect(job?.args.slice(0, -1)).toEqual(["-NoProfile", "-NonInteractive", "-ExecutionPolicy", "Bypass", "-File"]);
  // Windows PowerShell reads a script without this mark in the ANSI code page, which would garble
  // the Hindi name.
  expect(job?.script).toMatch(/^\uFEFF/);
  expect(job?.script).toContain("$printerName = 'Ravi''s रसीद ₹ ’’; Remove-Item $x'\n");
  // The ANSI calls would turn the Hindi letters into question marks.
  expect(job?.script).not.toMatch(/Ansi|LPStr|PrinterA/);
  expect(job?.script).toContain("$document.Name = 'Thermal Receipt'");
  // If no folder was recorded, "." stands in, which exists, so the check fails instead of passing
  // by accident.
  expect(existsSync(job?.folder ?? ".")).toBe(false);
});

test("a job that the spooler refuses is printed as a page", async () => {
  const { ele, system, printPage, logger, jobs } = counter("Tea");
  system.spoolerError = "Partial write: 3 / 40";
  expect(await ele.printThermalReceipt({ width: "58mm", silent: true, deviceName: "Office" })).toEqual({
    success: true,
    errorType: null,
  });
  expect(printPage).toHaveBeenCalledWith(expect.stringContaining('<div class="receipt"><div>Tea</div></div>'), {
    silent: true,
    printBackground: false,
    scaleFactor: 100,
    pageSize: { width: 58_000, height: 31_459 },
    settleMs: 120,
    deviceName: "Office",
  });
  expect(logger.lines.error).toEqual(["Raw thermal print failed, falling back to html print Partial write: 3 / 40"]);
  expect(existsSync(jobs[0]?.folder ?? ".")).toBe(false);
});

test("a name in an Indian script goes as a page, which brings that script's font alone", async () => {
  const { ele, jobs, printPage } = counter("1. நல்லெண்ணெய்");
  await ele.printThermalReceipt({});
  expect(jobs).toEqual([]);
  expect(printPage.mock.calls[0]?.[0].match(/(?<=@font-face \{\s+font-family: ")[^"]+/g)).toEqual(["Bundled Tamil"]);
});

test("other systems print a page, and its failures are answered", async () => {
  const { ele, jobs, printPage } = counter("Tea", ["Counter"], "linux");
  printPage.mockResolvedValueOnce({ success: false, failureReason: "No paper" }).mockRejectedValueOnce(new Error("x"));
  expect(await ele.printThermalReceipt({ width: "A4" })).toEqual({ success: false, errorType: "No paper" });
  expect(await ele.printThermalReceipt({})).toEqual({ success: false, errorType: "print-window-load-failed" });
  expect(printPage.mock.calls[0]?.[1].pageSize?.width).toBe(80_000);
  expect(jobs).toEqual([]);
});

// The first id would end a carelessly quoted string and throw, giving another errorType;
// "root-missing" shows that it stayed plain text. The last case shows that printer names are
// matched with their letter case.
test.each([
  ["Tea", { rootId: '"); throw 1; ("' }, "root-missing"],
  [" \n ", {}, "root-empty"],
  ["Tea", { deviceName: "counter" }, "printer-not-found"],
])("nothing is printed of %j with %j", async (text, request, errorType) => {
  const { ele, jobs, printPage } = counter(text);
  expect(await ele.printThermalReceipt(request)).toMatchObject({ success: false, errorType });
  expect([...jobs, ...printPage.mock.calls]).toEqual([]);
});

// The figures fit 25,400 / 96 microns a pixel plus 5,000, rounded up, with 25,000 as the least. So
// 75 px give 24,843.75 and are raised to 25,000, while 76 px give 25,108.3 and become 25,109.
test("the page is as long as the receipt", () => {
  expect([0, 75, 76, 1000].map(estimatePageHeightMicrons)).toEqual([25_000, 25_000, 25_109, 269_584]);
});
