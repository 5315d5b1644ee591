import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { flavor } from "#ui/core/branding/edition.ts";
import { bridge, logError } from "#ui/core/bridge.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import type { PaperWidth } from "./columns.ts";
import { type PrinterChoice, printerChoices } from "./printers.ts";
import { type ReceiptLine, type ReceiptVoucher, receiptLines } from "./receiptLines.ts";
import classes from "./ThermalReceipt.module.css";
import { ThermalReceipt } from "./ThermalReceipt.tsx";

const PRINTER_KEY = "selectedPrinter";
const ROOT_ID = "thermal-preview-print-root";

export interface Printers {
  choices: PrinterChoice[];
  /** Empty when there is none. */
  selected: string;
}

export function rememberPrinter(name: string): void {
  if (name) localStorage.setItem(PRINTER_KEY, name);
  else localStorage.removeItem(PRINTER_KEY);
}

/** The printers with the one used last, else the first. A list that cannot be read is empty. */
export async function loadPrinters(): Promise<Printers> {
  try {
    const choices = printerChoices(await bridge.ele.getPrinters());
    const remembered = localStorage.getItem(PRINTER_KEY);
    const selected = (choices.find(({ name }) => name === remembered) ?? choices[0])?.name ?? "";
    rememberPrinter(selected);
    return { choices, selected };
  } catch (error) {
    logError("Unable to load printers", error);
    return { choices: [], selected: "" };
  }
}

function failureText(errorType: string | null | undefined, printer: string): string {
  if (errorType === "root-empty") return translate("Thermal print aborted: print content is empty.");
  if (errorType === "printer-not-found") {
    return `${translate("Printer")} "${printer}" ${translate("was not found. Please select a valid available printer.")}`;
  }
  return `${translate("Thermal print failed")}: ${errorType || translate("unknown error")}`;
}

/** The back end reads the receipt out of the page, so it stands there, out of sight, while it prints. */
async function printLines(lines: ReceiptLine[], width: PaperWidth, deviceName: string): Promise<void> {
  const holder = Object.assign(document.createElement("div"), { className: classes.offPage, ariaHidden: "true" });
  const root = createRoot(document.body.appendChild(holder));
  try {
    flushSync(() => root.render(<ThermalReceipt lines={lines} rootId={ROOT_ID} />));
    const request = { rootId: ROOT_ID, width, silent: true, mode: "raw", rawFont: "A", deviceName };
    const answer = await bridge.ele.printThermalReceipt(request);
    if (!answer.success) throw new Error(failureText(answer.errorType, deviceName));
  } finally {
    root.unmount();
    holder.remove();
  }
}

// Receipts take turns: they share one element id, and the next bill may be saved before the last has printed.
let lastJob: Promise<unknown> = Promise.resolve();

/** Prints on the given printer, else on the one used last. Throws the text to show when it cannot. */
export const printReceipt =
  (voucher: ReceiptVoucher, paper: PaperWidth, printer?: string): AppThunk<Promise<void>> =>
  (_, getState) => {
    const lines = receiptLines(voucher, { settings: selectSettings(getState()), paper, flavor });
    const job = lastJob.then(async () => {
      const deviceName = printer || (await loadPrinters()).selected;
      if (!deviceName) throw new Error("Please select an available printer before printing.");
      await printLines(lines, paper, deviceName);
    });
    lastJob = job.catch(() => {});
    return job;
  };
