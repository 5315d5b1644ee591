/*
 * Carries a label run to its outputs: straight to a printer, through the system's print dialog, as
 * an A4 PDF, or as a CSV file. Each one first refuses a run that it cannot handle, then turns the
 * slots into what its target takes. The two that print through the bridge also ask for
 * confirmation of a long run before they send it. Technical errors are logged, and the user gets a
 * plain message in their place.
 */
import { renderToStaticMarkup } from "react-dom/server";
import { toCsv } from "#shared/files/csv.ts";
import { encodeBarcode, isValidBarcode } from "#shared/labels/barcode.ts";
import { codeTooLongMessage, LabelMisfit, type LabelSize } from "#shared/labels/labelSettings.ts";
import { api, logError } from "#ui/core/bridge.ts";
import { downloadCsvFile, downloadFile } from "#ui/core/kit/download.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { printPdf } from "#ui/core/kit/pdf/printPdf.ts";
import { translate } from "#ui/i18n/index.ts";
import { loadLabelFonts } from "../labelFont.ts";
import { A4, expandLabelCopies, type LabelRun, priceOf } from "../labelRun.ts";
import { RollSheet } from "../preview/sheets.tsx";
import type { SystemPrinter } from "../setup/usePrinters.ts";
import { confirmLabelCount } from "./confirmLabelCount.tsx";
import { rollModuleWidth } from "./moduleWidth.ts";

// An output that cannot run throws the message for the user.

function checkRun({ products, style: { format } }: LabelRun): void {
  if (products.length === 0) throw new Error(translate("No products found for barcode generation"));
  // One bad code stops the whole run, so nothing is printed in part. Later steps can then encode
  // each code without checking it again.
  if (!products.every(({ code }) => isValidBarcode(code, format))) {
    throw new Error(`${translate("One or more product codes are invalid for")} ${format}`);
  }
}

/** Logs the real reason of a failure, and tells the user `message`. */
const failWith =
  ({ message }: { message: string }) =>
  (error: unknown): never => {
    // The function never returns, so a promise that ends in this catch keeps the type of its
    // successful answer.
    logError(message, error);
    throw new Error(message);
  };

const sizeFields = ({ width, height, gap }: LabelSize) => ({ labelWidth: width, labelHeight: height, labelGap: gap });

export async function printLabelsDirect(run: LabelRun, printer: SystemPrinter | undefined): Promise<void> {
  checkRun(run);
  if (!printer) throw new Error(translate("Please select a printer"));
  if (!printer.isOnline) {
    throw new Error(translate("The selected printer is offline. Please connect or turn on the printer and try again."));
  }
  // Declining is not an error: the function ends without a message and without the success notice.
  if (!(await confirmLabelCount(run))) return;
  const failure = { message: "Unable to print barcode labels" };
  const labels = expandLabelCopies(run).map(({ product }) => ({
    name: product.name,
    code: product.code,
    mrp: priceOf(product),
  }));
  const { businessName, format } = run.style;
  const answer = await api
    .printBarcodeLabels({
      ...sizeFields(run.style),
      printerName: printer.name,
      businessName,
      codeFormat: format,
      labels,
    })
    .catch(failWith(failure));
  // A refusal can also arrive as a normal answer with success false, which the catch above does
  // not see. An empty message falls back to the general one.
  if (!answer.success) throw new Error(answer.message || failure.message);
  notify.success("Barcode labels sent to printer");
}

export async function printLabelsWithSystemDialog(run: LabelRun): Promise<void> {
  checkRun(run);
  const { products, style } = run;
  // This must follow checkRun, as the codes are encoded here. The first product whose bars would
  // be too narrow on the roll is named in the message.
  const unreadable = products.find(({ code }) => !rollModuleWidth(encodeBarcode(code, style.format), style));
  if (unreadable) throw new Error(`${translate(codeTooLongMessage)}: ${unreadable.name}`);
  if (!(await confirmLabelCount(run))) return;
  const failure = { message: "Unable to open the system print dialog" };
  const labelHtml = renderToStaticMarkup(<RollSheet slots={expandLabelCopies(run)} style={run.style} />);
  const answer = await api
    .printBarcodeLabelsWithDialog({ ...sizeFields(run.style), labelHtml })
    .catch(failWith(failure));
  // A user who closes the print dialog has not met a failure, so a cancelled answer passes
  // silently.
  if (!answer.success && !answer.cancelled) throw new Error(answer.message || failure.message);
}

export async function generateLabelPdf(run: LabelRun, { autoPrint }: { autoPrint: boolean }): Promise<void> {
  // These checks stand outside the try, so their messages reach the user as they are and not as
  // the general PDF failure.
  if (run.style.height > A4.usableHeight)
    throw new Error(translate("Selected label size does not fit A4. Use Direct Print."));
  checkRun(run);
  try {
    // The PDF code loads only when it is needed, side by side with the fonts. Both must be ready
    // before writing starts, because names outside Latin are measured and drawn on a canvas, which
    // would use another font if the right one had not loaded.
    const [{ writeLabelPdf }] = await Promise.all([
      import("./a4Sheet.ts"),
      loadLabelFonts([run.style.businessName, ...run.products.map(({ name }) => name)].join()),
    ]);
    const file = await writeLabelPdf(run);
    if (autoPrint) await printPdf(file);
    else downloadFile(file, `barcodes_${Date.now()}.pdf`);
  } catch (error) {
    // A misfit is something the user can correct, so it keeps its own message and names the
    // product. Anything else, a failed print included, is logged and reported in general terms.
    if (error instanceof LabelMisfit) throw new Error(`${translate(error.message)}: ${error.productName}`);
    failWith({ message: "Unable to generate barcode PDF" })(error);
  }
}

export function exportOpenLabelCsv(run: LabelRun): void {
  if (run.products.length === 0) throw new Error(translate("No products found for export"));
  // Each copy is a row of its own, so three copies of a product give three equal rows. A missing
  // price is written as 0. Codes are not checked for this output.
  const rows = expandLabelCopies(run).map(({ product }) => [product.name, product.code, product.sale_price || 0]);
  // Label software would print the apostrophe that guards a spreadsheet against formulas.
  const text = toCsv([["Name", "Barcode", "MRP"], ...rows], { guardFormulas: false, lineEnd: "\r\n" });
  downloadCsvFile(text, `openlabel_barcodes_${Date.now()}.csv`);
}
