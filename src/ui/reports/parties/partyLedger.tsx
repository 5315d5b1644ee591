/*
 * Shows one party's statement: the opening balance, the ledger entries of the period and the
 * closing balance. The slice works out both balances; here they become extra rows around the
 * entries and also the figures of the screen.
 */
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { partyFilter } from "../frame/filters.tsx";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { readerOf } from "../frame/report.ts";
import { partyLedgerReport } from "../slices.ts";

/**
 * Balance rows carry no voucher number or date, and isBalance sets them apart from ledger entries.
 */
interface Row {
  voucherType: string;
  voucher_number?: string | null;
  voucher_date?: string | null;
  credit: number;
  debit: number;
  isBalance?: boolean;
}

/** What the party owes stands under debit, what it is owed under credit. */
const balanceRow = (voucherType: string, balance: number): Row => ({
  voucherType,
  debit: Math.max(balance, 0),
  credit: Math.max(-balance, 0),
  isBalance: true,
});

const { text, date, money, voucherType } = columnsOf<Row>();

const day = date("DATE", "voucher_date", { write: written.dayFirst });
const type = voucherType("Transaction Type", "voucherType", { csvHeader: "TYPE" });
const number = text("INVOICE NO", "voucher_number", { csvHeader: "Inv NO." });
/**
 * A balance row shows "-" on its empty side and a bold price on the other. An ordinary entry shows
 * its zero as a price.
 */
const sideCell = (side: "credit" | "debit") => (row: Row) =>
  row.isBalance && row[side] === 0 ? "-" : <PriceText fixed price={row[side]} fw={row.isBalance ? 700 : undefined} />;
const credit = money("CREDIT", "credit", { cell: sideCell("credit") });
const debit = money("DEBIT", "debit", { cell: sideCell("debit") });

export default reportScreen({
  title: "Party Ledger Report",
  useData: readerOf(partyLedgerReport),
  filters: { partyData: { ...partyFilter, prompt: "Please select a party to view the report." } },
  // An opening balance of 500 gives debit 500 and credit 0; a closing balance of -50 gives debit 0
  // and credit 50. With a balance of 0 both sides are 0.
  rowsOf: ({ openingBalance, ledger, closingBalance }): Row[] => [
    balanceRow("Opening Balance", openingBalance),
    ...ledger,
    balanceRow("Closing Balance", closingBalance),
  ],
  figures: [
    { label: "Opening Balance", value: ({ openingBalance }) => openingBalance },
    { label: "Closing Balance", value: ({ closingBalance }) => closingBalance },
  ],
  columns: [day, type, number, credit, debit],
  csv: {
    baseName: "Party_Ledger",
    // The name comes from the loaded report, as the choice identifies the party by its id.
    filterTexts: (choice, { partyName }) => [...periodTexts(choice), `Party: ${partyName}`],
    columns: [day, number, type, credit, debit],
  },
});
