/*
 * Lists the system's printers and prints barcode labels, either as a raw job spooled to a named
 * printer or as a page through the system's print dialog. Both ways of printing turn the request's
 * size fields into checked settings through getLabelSettings before anything is sent, and both
 * answer with a PrintAnswer. The raw way checks the request, then the printer, then the labels,
 * and catches its own errors so that it can name a product that does not fit. The other two
 * handlers leave thrown errors to guardedOperation.
 */
import {
  barcodeFormats,
  defaultLabelSize,
  isPrintableSize,
  LabelMisfit,
  type LabelSettings,
} from "#shared/labels/labelSettings.ts";
import type { Amount } from "#shared/values/money.ts";
import type { Backend } from "../../context.ts";
import { buildSystemDialogDocument } from "../../printing/labels/labelPage.ts";
import { getWindowsPrinterStates } from "../../printing/labels/printerStates.ts";
import { type RawJobKind, spoolRawJob } from "../../printing/spooler.ts";
import { guardedOperation } from "../frame/operation.ts";

/** Lengths in millimetres. */
interface SettingsFields {
  labelWidth?: Amount;
  labelHeight?: Amount;
  labelGap?: Amount;
  codeFormat?: string | null;
}

interface LabelPrintRequest extends SettingsFields {
  printerName: string;
  businessName?: string;
  /** One for each copy. */
  labels: { name?: string | null; code?: string | null; mrp?: Amount }[];
}

interface PrintAnswer {
  success: boolean;
  message?: string;
  cancelled?: boolean;
}

const NO_LABELS = "No barcode labels to print";
const refused = (message: string): PrintAnswer => ({ success: false, message });

/**
 * Null or missing fields take their defaults. An empty string does not: it passes ?? and Number
 * makes it 0, which is left for isPrintableSize to judge.
 */
function getLabelSettings({ labelWidth, labelHeight, labelGap, codeFormat }: SettingsFields): LabelSettings {
  const size = {
    width: Number(labelWidth ?? defaultLabelSize.width),
    height: Number(labelHeight ?? defaultLabelSize.height),
    gap: Number(labelGap ?? defaultLabelSize.gap),
  };
  // The comparison is exact, so letter case counts. Taking the list's own value also narrows the
  // type from any string to a known format.
  const format = barcodeFormats.find((known) => known === (codeFormat ?? "CODE128"));
  if (!format || !isPrintableSize(size)) throw new Error("Unsupported label size or code format");
  return { ...size, format };
}

async function listPrinters(backend: Backend) {
  const [printers, offline] = await Promise.all([backend.shell.getPrinters(), getWindowsPrinterStates(backend)]);
  return printers.map((printer) => {
    // The states are keyed by lower-case name, and a true value means offline. A printer without
    // an entry counts as online, so a missing state does not block printing.
    const isOnline = !offline.get(printer.name.toLowerCase());
    return { ...printer, isOnline, statusLabel: isOnline ? "Online" : "Offline" };
  });
}

export const getSystemPrinters = guardedOperation({
  run: async (_, backend) => ({ success: true as const, printers: await listPrinters(backend) }),
  logAs: "[barcode-print] Unable to retrieve system printers:",
  failed: () => ({
    success: false as const,
    printers: [],
    message: "Unable to load printers. Please check the printer connection.",
  }),
});

/**
 * The $ names in the failure texts are plain characters here, not template fields of this module.
 * They must reach spoolRawJob unfilled.
 */
const labelJob: RawJobKind = {
  documentName: "Barcode Label",
  folderName: "zentrova-label-print",
  fileName: "barcode-label",
  keepsFailedJobs: true,
  failures: {
    open: "Unable to open printer: $printerName",
    startDocument: "Unable to start raw print job",
    startPage: "Unable to start label page",
    write: "Unable to write raw label command",
    partialWrite: "Raw print wrote $written of $length bytes",
  },
};

export async function printBarcodeLabels(request: LabelPrintRequest, backend: Backend): Promise<PrintAnswer> {
  if (!Array.isArray(request?.labels) || request.labels.length === 0) return refused(NO_LABELS);
  const printerName = String(request.printerName ?? "").trim();
  if (!printerName) return refused("Please select a printer");
  try {
    const settings = getLabelSettings(request);
    const printer = (await listPrinters(backend)).find(({ name }) => name === printerName);
    if (!printer) return refused("The selected printer is unavailable");
    if (!printer.isOnline) {
      return refused("The selected printer is offline. Please connect or turn on the printer and try again.");
    }
    // Labels without a code are dropped and the others still print; the request is refused only if
    // none is left. A null, empty or missing mrp becomes "0".
    const labels = request.labels
      .filter(({ code }) => code)
      .map(({ name, code, mrp }) => ({ name: name ?? "", code: String(code), mrp: String(mrp || 0) }));
    if (labels.length === 0) return refused(NO_LABELS);

    // The canvas, the fonts and the encoder load only where labels are printed.
    const { buildLabelJob } = await import("../../printing/labels/tspl.ts");
    const job = await buildLabelJob(labels, request.businessName ?? "", settings);
    await spoolRawJob(backend.processes, labelJob, printerName, job);
    return { success: true };
  } catch (error) {
    backend.logger.error(`[barcode-print] Failed to print to ${printerName}:`, error);
    // A LabelMisfit is the one error whose own text reaches the user. Others, an unsupported size
    // among them, are logged and get the general message.
    if (error instanceof LabelMisfit) return refused(`${error.message}: ${error.productName}`);
    return refused("Unable to print barcode labels. Please check the printer and try again.");
  }
}

export const printBarcodeLabelsWithDialog = guardedOperation({
  async run(request: SettingsFields & { labelHtml: string }, { shell }): Promise<PrintAnswer> {
    const labelHtml = request.labelHtml?.trim();
    if (!labelHtml) return refused(NO_LABELS);
    const page = buildSystemDialogDocument(labelHtml, getLabelSettings(request));
    const { success, failureReason } = await shell.printPage(page, {
      silent: false,
      printBackground: true,
      settleMs: 120,
    });
    if (success) return { success };
    // No reason at all counts as a cancelled dialog, as does a reason with "cancel" in any letter
    // case, such as "Print job canceled". Other reasons are thrown, so that they are handled as
    // errors.
    if (!failureReason || /cancel/i.test(failureReason)) return { success, cancelled: true };
    throw new Error(failureReason);
  },
  logAs: "[barcode-print] System dialog print failed:",
  failed: () => refused("Unable to open the system print dialog. Please try again."),
});
