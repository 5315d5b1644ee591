/*
 * Checks label printing from the packed dots up to the job that a printer receives. A backend with
 * simulated printers records each job, so the tests can read its commands, its script and its
 * folder. The tests also cover which failures the user sees in detail, which go only to the log,
 * and how offline printers and a cancelled dialog are answered.
 */
import { existsSync } from "node:fs";
import { expect, test } from "vitest";
import { backendWithPrinters } from "#testing/printing.ts";
import { packBitmap, renderCompactText, rotateBitmapLeft } from "../../printing/labels/bitmap.ts";

const tea = { name: "Green Tea", code: "TEA-250", mrp: 120 };
const printerName = "Labels";
const GENERAL_FAILURE = "Unable to print barcode labels. Please check the printer and try again.";

/** The job's commands as a printer reads them: a bitmap's dots are skipped by their stated length. */
function commandsOf(job: Buffer | undefined): string[] {
  const commands: string[] = [];
  // With latin1 one character is one byte, so positions in the string match the lengths stated in
  // the job.
  for (let rest = job?.toString("latin1") ?? ""; rest; ) {
    const bitmap = /^BITMAP \d+,\d+,(\d+),(\d+),0,/.exec(rest);
    // Bytes per row times rows gives the length of the dots: 3 and 2 mean 6 bytes. Splitting at
    // line ends would fail, since dots may contain the same bytes.
    const end = bitmap ? bitmap[0].length + Number(bitmap[1]) * Number(bitmap[2]) : rest.indexOf("\r\n");
    // Also stops a job without a final line end, where the search gives -1 and the loop would not
    // advance properly.
    expect(rest.slice(end, end + 2)).toBe("\r\n");
    commands.push(bitmap ? "BITMAP" : rest.slice(0, end));
    rest = rest.slice(end + 2);
  }
  return commands;
}

test("dots are packed from the highest bit, and turn a quarter left", () => {
  // A drawn dot is a 0 bit. Dot 0 clears the highest bit of the first byte, 0x7f, and dot 9 the
  // second bit of the next, 0xbf. The six unused bits stay 1.
  expect([...packBitmap(10, 1, (x) => x === 0 || x === 9).data]).toEqual([0x7f, 0xbf]);
  // Three dots in a row become three rows of one dot. The left dot ends at the bottom, so the last
  // byte is 0x7f.
  const turned = rotateBitmapLeft(packBitmap(3, 1, (x) => x === 0));
  expect([turned.width, turned.height, ...turned.data]).toEqual([1, 3, 0xff, 0xff, 0x7f]);
});

test("text is shrunk to its limit, and Hindi and Tamil have letters of their own", () => {
  expect(renderCompactText("W".repeat(40), { maxWidth: 100 }).width).toBeLessThanOrEqual(100);
  // A font without them would draw the same box for both.
  expect(renderCompactText("क")).not.toEqual(renderCompactText("ख"));
  expect(renderCompactText("க")).not.toEqual(renderCompactText("ச"));
});

test("each copy is one label of the job, and the job's files are removed", async () => {
  const { api, jobs } = backendWithPrinters([printerName]);
  // The third label has no code and is left out, so only two are expected. The spaces around the
  // printer's name are ignored.
  const labels = [tea, tea, { name: "No code" }];
  expect(await api.printBarcodeLabels({ printerName: " Labels ", labels })).toEqual({ success: true });
  const barcode = expect.stringMatching(/^BARCODE 72,\d+,"128",56,0,0,2,2,"TEA-250"$/);
  const label = ["CLS", "BITMAP", barcode, "BITMAP", "BITMAP", "PRINT 1,1"];
  expect(commandsOf(jobs[0]?.bytes)).toEqual([
    "SIZE 50 mm,25 mm",
    "GAP 2 mm,0 mm",
    "DIRECTION 0",
    "REFERENCE 0,0",
    "SPEED 3",
    "DENSITY 7",
    ...label,
    ...label,
  ]);
  expect(jobs[0]?.script).toContain("$document.Name = 'Barcode Label'");
  expect(existsSync(jobs[0]?.folder ?? ".")).toBe(false);
});

test("a business name brings its dotted divider, and EAN-13 goes without its check digit", async () => {
  const { api, jobs } = backendWithPrinters([printerName]);
  const labels = [{ ...tea, code: "8901030865275" }];
  await api.printBarcodeLabels({ printerName, labels, businessName: "Kaveri", codeFormat: "EAN13" });
  const commands = commandsOf(jobs[0]?.bytes);
  // The second number of each command is the vertical position. From 16 to 178 there are 27 steps,
  // 6 dots apiece if evenly spaced.
  const dots = commands.filter((command) => command.startsWith("BAR ")).map((dot) => Number(dot.split(",")[1]));
  expect([dots.length, dots[0], dots.at(-1)]).toEqual([28, 16, 178]);
  // Of the 13 digits the last, 5, is dropped.
  expect(commands).toContainEqual(expect.stringMatching(/,"EAN13",56,0,0,2,2,"890103086527"$/));
});

test.each([
  [{ labelWidth: 150.1 }, "Unsupported label size or code format"],
  [{ labelHeight: "tall" }, "Unsupported label size or code format"],
  [{ codeFormat: "QR" }, "Unsupported label size or code format"],
  [{ labels: [tea, { code: 'A"\r\nKILL "*"' }] }, "Unsupported characters in barcode"],
  [{ codeFormat: "EAN13" }, "Invalid code for EAN13"],
])("%j fails the whole job before it is sent", async (fault, reason) => {
  const { api, jobs, logger } = backendWithPrinters([printerName]);
  // Each fault replaces one of the valid arguments. In the fourth, the quote and line end would
  // close the barcode command and begin another.
  const answer = await api.printBarcodeLabels({ printerName, labels: [tea], ...fault });
  expect(answer).toEqual({ success: false, message: GENERAL_FAILURE });
  // The exact reason is only logged, while the user gets the general message.
  expect(logger.lines.error).toEqual([`[barcode-print] Failed to print to Labels: ${reason}`]);
  expect(jobs).toEqual([]);
});

test.each([
  [{ ...tea, code: "A".repeat(31) }, "Barcode is too long for the selected label size"],
  [{ ...tea, name: "Long name ".repeat(30) }, "The full product name needs a taller label"],
])("a label that cannot hold %j is refused by name", async (label, reason) => {
  const { api, jobs } = backendWithPrinters([printerName]);
  const answer = await api.printBarcodeLabels({ printerName, labels: [tea, label] });
  // The first label is fine, yet nothing is sent. The message names the label that has to be
  // changed.
  expect([answer, jobs]).toEqual([{ success: false, message: `${reason}: ${label.name}` }, []]);
});

test("jobs sent at once have a folder each, which a failure leaves behind", async () => {
  const { api, jobs, system } = backendWithPrinters([printerName]);
  // Fails the jobs at the spooler, when their folders already exist.
  system.spoolerError = "Unable to start raw print job";
  const answers = await Promise.all([1, 2].map(() => api.printBarcodeLabels({ printerName, labels: [tea] })));
  expect(answers.map(({ message }) => message)).toEqual([GENERAL_FAILURE, GENERAL_FAILURE]);
  // Two different folders that still exist show that the jobs did not share one.
  expect(new Set(jobs.map(({ folder }) => folder).filter(existsSync)).size).toBe(2);
});

test("only a printer that Windows reports as offline is one, and it gets no job", async () => {
  const { api, system } = backendWithPrinters([printerName, "Office"]);
  const states = async () => (await api.getSystemPrinters()).printers.map(({ statusLabel }) => statusLabel);
  const refusal = async (name: string) => (await api.printBarcodeLabels({ printerName: name, labels: [tea] })).message;
  // The state is matched to "Labels" regardless of case. Office is not mentioned, so it counts as
  // online.
  system.printerStates = '{"Name":"LABELS","WorkOffline":true}';
  expect(await states()).toEqual(["Offline", "Online"]);
  expect(await refusal(printerName)).toMatch(/^The selected printer is offline/);
  // Choosing a printer does regard case, so "office" does not find "Office".
  expect(await refusal("office")).toBe("The selected printer is unavailable");
  // An answer that is not JSON leaves every printer online.
  system.printerStates = "Access denied";
  expect(await states()).toEqual(["Online", "Online"]);
});

// A cancelled dialog, in whatever case it is spelled, and a missing reason are no errors and are
// not logged. Any other reason is logged once and answered with a general text.
test.each([
  ["Print job CANCELED", { cancelled: true }, 0],
  [null, { cancelled: true }, 0],
  ["No paper", { message: "Unable to open the system print dialog. Please try again." }, 1],
])("the system dialog ends with %j", async (failureReason, answer, logged) => {
  const { api, printPage, logger } = backendWithPrinters([]);
  printPage.mockResolvedValue({ success: false, failureReason });
  expect(await api.printBarcodeLabelsWithDialog({ labelHtml: "<p>Tea</p>" })).toEqual({ success: false, ...answer });
  expect(logger.lines.error).toHaveLength(logged);
});
