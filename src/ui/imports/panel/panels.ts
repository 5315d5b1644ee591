/*
 * Holds the fixed texts, columns, sample rows and settings of the import page for each kind.
 * Headings come from the shared templates, so the page and the rules for rows name the same
 * columns. Each panel starts from `common` and replaces what differs.
 */
import type { ImportKind } from "#shared/imports/kinds.ts";
import { templates } from "#shared/imports/templates.ts";

/**
 * Fields that `common` lacks, such as `prompt` and `sample`, have to be given by each panel, or
 * the record below doesn't type-check.
 */
interface PanelDefinition {
  prompt: string;
  /**
   * Their order is also the order of the cells in the sample rows.
   */
  columns: string[];
  /**
   * Spelled as in `columns`, with the same blanks and small letters.
   */
  optional: string[];
  /** Words between double stars are bold. */
  noteLabels: string[];
  /**
   * Each row has a cell for every column, and a value left out is an empty string. The tests run
   * these rows through the checks, so they must stay valid.
   */
  sample: { word: string; rows: string[][] };
  /** Why a file without rows is refused. */
  emptyReason: string;
  /** Heads a refused upload. */
  statusTitle: string;
  /**
   * Only the start of the name: the download adds the time in milliseconds and `.csv`.
   */
  errorFileName: string;
  /**
   * In milliseconds, 2000 unless a panel sets its own.
   */
  pauseMs: number;
  /**
   * Put before the error in the log when an upload fails.
   */
  logAs: string;
}

/**
 * Keeps the order in which the template lists its columns, so reordering a template shifts the
 * meaning of the sample cells below.
 */
const headersOf = (kind: ImportKind): string[] => Object.values(templates[kind].columns);

/**
 * Spread first in each panel, so any field written after it wins: products change `emptyReason`,
 * vouchers `errorFileName`, leads `pauseMs`. Spreading copies only references, so the empty
 * `optional` array must not be changed in place.
 */
const common = {
  optional: [],
  emptyReason: "Column names do not match",
  statusTitle: "Import Status",
  errorFileName: "download_errors",
  pauseMs: 2000,
};

/**
 * Added to the lead columns here, because the template's own headings don't include them. They are
 * listed as optional as well.
 */
const noteColumns = ["notes", "notes1", "notes2"];
/**
 * The last three columns of both vouchers and memberships, which share this list.
 */
const closingColumns = ["tax rate", "discount percentage", "is paid"];

/**
 * The type demands a panel for each kind. Prices differ in meaning: a product's 199 with rate 5
 * includes the tax, while voucher and membership prices are without it. Sample rows with one
 * voucher number must agree in date, party and payment, as the two of 1001 do, or the check
 * refuses them. Membership samples need distinct subscription numbers, and lead samples distinct
 * mobiles. The lead sample's `Prod A` is the code of the first product sample. Changing a rule in
 * the checks may call for a change in the notes here.
 */
export const panels: Record<ImportKind, PanelDefinition> = {
  product: {
    ...common,
    prompt: "Please follow the below instructions to import products",
    columns: headersOf("product"),
    noteLabels: [
      "If the **product code** already exists, the existing product will be updated.",
      "If a **tax rate** is given, the prices **include the tax**. Add it first to prices that are without it.",
      "If **tax rate** is not provided or is **0**, treat the product as **without tax**.",
    ],
    sample: {
      word: "product",
      rows: [
        ["Product A", "Prod A", "150", "199", "5"],
        ["Product B", "Prod B", "140", "109", "0"],
      ],
    },
    emptyReason: "Column names in the chosen file do not match the expected columns",
    logAs: "Unable to import Product",
  },

  party: {
    ...common,
    prompt: "Please follow the below instructions to import parties",
    columns: headersOf("party"),
    optional: ["email", "category", "gstin"],
    noteLabels: ["If the **party phone number** already exists, the existing party will be updated."],
    sample: {
      word: "party",
      rows: [
        ["Arun", "9000010001", "arun@example.com", "Retail", ""],
        ["Divya", "9000010002", "divya@example.com", "", ""],
      ],
    },
    logAs: "Error while importing Party",
  },

  voucher: {
    ...common,
    prompt: "Please follow the below instructions to import sales",
    columns: headersOf("voucher"),
    optional: closingColumns,
    noteLabels: [
      "Please note that if the voucher is paid, enter **'yes'** in the **'paid' field**. Refer to the sample file for more information.",
      "If multiple **items** are needed for a **voucher**, use the same **voucher number** for each item row.",
      "If the **voucher number** already exists, the existing sale will be updated.",
      "The **item price** is without tax.",
    ],
    sample: {
      word: "sales",
      rows: [
        ["2024-02-20", "1001", "Lotus Traders", "9000020001", "P001", "Office Chair", "2", "5000", "18", "5", "yes"],
        ["2024-02-20", "1001", "Lotus Traders", "9000020001", "P002", "Office Table", "1", "8000", "18", "10", "yes"],
        ["2024-02-20", "1002", "Neem Agencies", "9000020002", "P003", "Printer", "1", "15000", "18", "0", "no"],
        ["2024-02-20", "1002", "Neem Agencies", "9000020002", "P004", "Scanner", "1", "7000", "18", "5", "no"],
      ],
    },
    errorFileName: "sales_import_errors_",
    logAs: "Error while importing voucher",
  },

  membership: {
    ...common,
    prompt: "Please follow the below instructions to import Memberships",
    columns: headersOf("membership"),
    optional: ["member id", ...closingColumns],
    noteLabels: [
      "If the member is different from the party, enter the **member name** and **phone number**. If the member is the same as the party, leave the member fields blank and they will be auto-filled.",
      "**Package and Plan** is required for import.",
      "For paid subscriptions, enter **'yes'** in the **Paid column**.",
      "If the **subscription number** already exists, the existing membership will be updated.",
      "The **start date** is the first day of the term that runs now.",
      "The **sales price** is without tax.",
      "If the **tax rate** is empty, that of the plan counts. **0** is none.",
    ],
    sample: {
      word: "membership",
      rows: [
        [
          "1001",
          "2025-04-01",
          "Lotus Traders",
          "9000020001",
          "Kiran",
          "9000030001",
          "MBR/AA00001",
          "1000",
          "18",
          "5",
          "yes",
        ],
        [
          "1002",
          "2025-04-10",
          "Neem Agencies",
          "9000020002",
          "Latha",
          "9000030002",
          "MBR/AA00002",
          "10000",
          "18",
          "0",
          "yes",
        ],
      ],
    },
    statusTitle: "Membership Import Status",
    logAs: "Error while importing membership",
  },

  lead: {
    ...common,
    prompt: "Please follow the below instructions to import leads",
    columns: [...headersOf("lead"), ...noteColumns],
    optional: ["status", "lead status", "followup date", "product code", ...noteColumns],
    noteLabels: [
      "If the **mobile** already exists in **leads**, the existing lead will be updated.",
      "If the **mobile** already exists in **parties**, the row will be rejected.",
      "Use **notes**, **notes1**, **notes2** etc., for multiple lead notes.",
      "If no **lead status** is given, default **new** will be taken.",
      "**Lead status** should be **new**, **interested**, **not interested**, **converted**.",
    ],
    sample: {
      word: "lead",
      rows: [
        ["Naveen", "9000040001", "1", "new", "2026-04-01", "Prod A", "Asked for the price", "Call after six", ""],
        ["Shalini", "9000040002", "1", "not interested", "2026-04-10", "", "Lives too far away", "", ""],
      ],
    },
    statusTitle: "Lead Import Status",
    pauseMs: 1200,
    logAs: "Error while importing lead",
  },
};
