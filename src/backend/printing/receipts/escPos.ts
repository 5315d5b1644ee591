import type { ProcessStarter } from "../../system/processes.ts";
import { type RawJobKind, spoolRawJob } from "../spooler.ts";

/** What a receipt printer has in place of a rupee sign, and of what word processors put into a name or an address. */
const plainTwins: [RegExp, string][] = [
  [/₹/g, "Rs "],
  [/[‘’‚′]/g, "'"],
  [/[“”„″]/g, '"'],
  [/[‐‑‒–—−]/g, "-"],
  [/[•·]/g, "*"],
  [/×/g, "x"],
  [/⁄/g, "/"],
  // The accents of Latin letters, once they are taken apart.
  [/[\u0300-\u036F]/g, ""],
];

const ESC = "\x1B";
const GS = "\x1D";
const EMPHASIS_ON = `${ESC}E\x01`;
const EMPHASIS_OFF = `${ESC}E\x00`;
const FEED_AND_CUT = `${GS}VA\x10`;

const TITLE = /^(((PROFORMA|PURCHASE) )?INVOICE|QUOTATION|(SALES|PURCHASE) RETURN|(CREDIT|DEBIT) NOTE|PURCHASE ORDER)$/;
const HEADING = /^((TAX SUMMARY|PAYMENT)$|SUMMARY|GRAND TOTAL|(#\s*)?ITEM\/QTY\/RATE)/;

/** With these a product's name could give the printer commands. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is removed
const CONTROL_CHARACTERS = /[\x00-\x08\x0B\x0C\x0E-\x1F\x7F]/g;

function sanitizeRawText(text: string): string {
  const plain = plainTwins.reduce((result, [form, twin]) => result.replace(form, twin), text.normalize("NFKD"));
  return plain.replace(/\r?\n/g, "\r\n").replace(CONTROL_CHARACTERS, "");
}

/** A receipt printer has the ASCII letters alone. */
export const fitsRawPrinter = (text: string) => /^\p{ASCII}*$/u.test(sanitizeRawText(text));

function styleLine(line: string): string {
  return [TITLE, HEADING].some((form) => form.test(line.trim())) ? EMPHASIS_ON + line + EMPHASIS_OFF : line;
}

interface RawReceipt {
  text: string;
  cut?: boolean;
  rawFont?: string;
}

function buildReceiptJob({ text, cut, rawFont }: RawReceipt): Buffer {
  const setUp = [
    `${ESC}@`, // initialise
    `${ESC}a\x00`, // align left
    `${ESC}M${(rawFont ?? "A").toUpperCase() === "A" ? "\x00" : "\x01"}`,
    `${GS}!\x00`, // normal size
    `${ESC} \x00`, // no character spacing
    EMPHASIS_OFF,
    `${ESC}G\x00`, // no double strike
    `${ESC}3\x1E`, // line spacing
  ];
  const lines = sanitizeRawText(text)
    .split("\r\n")
    .map((line) => `${styleLine(line)}\r\n`);
  return Buffer.from([...setUp, ...lines, "\n\n\n", cut === false ? "" : FEED_AND_CUT].join(""));
}

const receiptJob: RawJobKind = {
  documentName: "Thermal Receipt",
  folderName: "zentrova-receipt-print",
  fileName: "receipt",
  keepsFailedJobs: false,
  failures: {
    open: "OpenPrinter failed",
    startDocument: "StartDocPrinter failed",
    startPage: "StartPagePrinter failed",
    write: "WritePrinter failed",
    partialWrite: "Partial write: $written / $length",
  },
};

export async function printRawOnWindows(
  processes: ProcessStarter,
  { printerName, ...receipt }: RawReceipt & { printerName: string },
): Promise<void> {
  if (!printerName) throw new Error("Missing printer name for raw print.");
  await spoolRawJob(processes, receiptJob, printerName, buildReceiptJob(receipt));
}
