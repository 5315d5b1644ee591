/*
 * Prints the receipt shown in the page, as raw printer commands where that is possible and
 * otherwise as an HTML page. One snapshot is taken first: its text feeds the raw way, its markup
 * and height the page way, so both print the same state. A named printer is checked before
 * anything is sent. Null is the signal to go on: from checkPrinter it means no objection, from
 * printRaw that printAsPage must take over.
 */
import { errorMessage } from "#shared/errors.ts";
import type { Backend } from "../../context.ts";
import { fitsRawPrinter, printRawOnWindows } from "../../printing/receipts/escPos.ts";
import { buildThermalPrintHtml, estimatePageHeightMicrons, papers } from "../../printing/receipts/receiptPage.ts";

interface ThermalPrintRequest {
  /** The id of the page's element that holds the receipt's lines. */
  rootId?: string;
  width?: string;
  /** "raw" sends printer commands where the system allows it; anything else prints a page. */
  mode?: string;
  /** The default printer when empty. */
  deviceName?: string;
  silent?: boolean;
  cut?: boolean;
  rawFont?: string;
  pageHeightMicrons?: number;
  scaleFactor?: number;
  dpi?: { horizontal: number; vertical: number };
}

interface ThermalPrintResult {
  success: boolean;
  errorType: string | null;
  mode?: "raw";
  printerName?: string;
}

interface ReceiptSnapshot {
  ok: boolean;
  reason?: string;
  html: string;
  text: string;
  heightPx: number;
}

/**
 * The script runs inside the page, so it can use nothing of this module except the id written into
 * it. JSON.stringify makes that id a quoted literal whatever characters it has. The result holds
 * plain values only, as elements could not be handed back.
 */
const snapshotScript = (rootId: string) => `(() => {
  const root = document.getElementById(${JSON.stringify(rootId)});
  const text = root?.innerText ?? "";
  if (!text.trim()) return { ok: false, reason: root ? "root-empty" : "root-missing" };
  const heightPx = Math.ceil(root.scrollHeight || root.getBoundingClientRect().height || 0);
  return { ok: true, reason: "ok", html: root.outerHTML, text, heightPx };
})()`;

const failure = (errorType: string): ThermalPrintResult => ({ success: false, errorType });

function logFailure({ logger }: Backend, message: string, fields: object): void {
  logger.error(`${message} ${JSON.stringify(fields)}`);
}

/**
 * Null means that the printer exists under exactly this name. If the list cannot be read, the job
 * is refused as well, rather than sent to a printer nobody has confirmed.
 */
async function checkPrinter(printerName: string, backend: Backend): Promise<ThermalPrintResult | null> {
  try {
    const printers = await backend.shell.getPrinters();
    if (printers.some(({ name }) => name === printerName)) return null;
    logFailure(backend, "Thermal print aborted: unknown printer name", { deviceName: printerName });
    return { ...failure("printer-not-found"), printerName };
  } catch (error) {
    logFailure(backend, "Thermal printer validation failed", { error: errorMessage(error), deviceName: printerName });
    return { ...failure("printer-validation-failed"), printerName };
  }
}

/**
 * Without a marked default the first printer is taken; with no printers the name is undefined and
 * printRaw gives way to the page.
 */
async function defaultPrinterName({ shell }: Backend): Promise<string | undefined> {
  const printers = await shell.getPrinters();
  return (printers.find(({ isDefault }) => isDefault) ?? printers[0])?.name;
}

/** Answers null where the receipt is still to be printed as a page. */
async function printRaw(
  { text }: ReceiptSnapshot,
  { mode, deviceName, cut, rawFont }: ThermalPrintRequest,
  backend: Backend,
): Promise<ThermalPrintResult | null> {
  // An unset mode means raw. The text is tested too, since a receipt in a script that the raw way
  // cannot print, such as Tamil, has to go as a page with its own font.
  if ((mode ?? "raw") !== "raw" || backend.processes.platform !== "win32" || !fitsRawPrinter(text)) return null;
  try {
    const printerName = deviceName || (await defaultPrinterName(backend));
    if (!printerName) return null;
    await printRawOnWindows(backend.processes, { printerName, text, cut, rawFont });
    return { success: true, errorType: null, mode: "raw", printerName };
  } catch (error) {
    // The error is logged but not answered: null sends the same snapshot on to printAsPage.
    backend.logger.error("Raw thermal print failed, falling back to html print", error);
    return null;
  }
}

/**
 * Zero, negative numbers, NaN and undefined all become undefined, so that ?? can put the default
 * in their place.
 */
const positive = (value: number | undefined) => (value && value > 0 ? value : undefined);

async function printAsPage(
  { html, heightPx }: ReceiptSnapshot,
  { width, silent, deviceName, pageHeightMicrons, scaleFactor, dpi }: ThermalPrintRequest,
  backend: Backend,
): Promise<ThermalPrintResult> {
  // Any width but "58mm" prints on 80mm paper, "A4" and a missing width included.
  const paper = width === "58mm" ? width : "80mm";
  try {
    // Page sizes are in microns and the paper widths in millimetres, so 58 becomes 58,000. The dpi
    // is passed only if both its numbers are positive, and deviceName only if it is not empty;
    // otherwise the keys are left out altogether.
    const { success, failureReason } = await backend.shell.printPage(buildThermalPrintHtml(html, paper), {
      silent: Boolean(silent),
      printBackground: false,
      scaleFactor: positive(scaleFactor) ?? 100,
      pageSize: {
        width: papers[paper].width * 1000,
        height: positive(pageHeightMicrons) ?? estimatePageHeightMicrons(heightPx),
      },
      settleMs: 120,
      ...(positive(dpi?.horizontal) && positive(dpi?.vertical) && { dpi }),
      ...(deviceName && { deviceName }),
    });
    if (!success) logFailure(backend, "Thermal print failed", { reason: failureReason, deviceName, width: paper });
    return { success, errorType: failureReason };
  } catch (error) {
    backend.logger.error("Thermal print window load failed", error);
    return failure("print-window-load-failed");
  }
}

export const getPrinters = (_: undefined, { shell }: Backend) => shell.getPrinters();

/** Prints the receipt that the page shows. Every failure is an answer. */
export async function printThermalReceipt(
  argument: ThermalPrintRequest | undefined,
  backend: Backend,
): Promise<ThermalPrintResult> {
  const request = argument ?? {};
  const rootId = request.rootId || "thermal-print-root";
  let snapshot: ReceiptSnapshot | null;
  try {
    snapshot = (await backend.shell.runInPage(snapshotScript(rootId))) as ReceiptSnapshot | null;
  } catch (error) {
    backend.logger.error("Thermal print precheck failed", error);
    return failure("precheck-exception");
  }
  // The page may also answer null, which has no reason of its own and is reported as
  // "precheck-failed".
  if (!snapshot?.ok) {
    const reason = snapshot?.reason || "precheck-failed";
    logFailure(backend, "Thermal print aborted", { reason, rootId });
    return failure(reason);
  }
  const refusal = request.deviceName ? await checkPrinter(request.deviceName, backend) : null;
  // The order matters: a refusal stops everything, then the raw way is tried, then the page.
  // printRaw must be awaited inside the chain, because a pending promise is not null and the page
  // would never be reached.
  return refusal ?? (await printRaw(snapshot, request, backend)) ?? printAsPage(snapshot, request, backend);
}
