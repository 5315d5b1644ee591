/*
 * Draws the money column at the end of an invoice, alone or beside the amount in words.
 * `TotalsColumn` gathers its rows from the invoice in reading order, then draws them all the same
 * way, except that the one with the key `total` gets its own look.
 */
import { Text, View } from "@react-pdf/renderer";
import { formatRupees } from "../model/format.ts";
import type { Invoice } from "../model/invoice.ts";
import { type AdjustmentWording, adjustmentRows, settledRows, type TotalsRow, taxableRows } from "../model/rows.ts";
import { bold, row, type Style, share, spread } from "./styles.ts";
import { TextSection } from "./text.tsx";

interface TotalsColumnProps extends AdjustmentWording {
  invoice: Invoice;
  currency?: string;
  taxableLabel?: string;
  totalLabel?: string;
  /** Repeats the grand total under this label. */
  payableLabel?: string;
  labelStyle?: Style;
  totalStyle?: Style;
  /** The room at both ends of every row, for a total that stands on a band. */
  inset?: number;
}

/** From the taxable value to the grand total, then what is received and what is left. */
export function TotalsColumn(props: TotalsColumnProps) {
  const { invoice, taxableLabel = "Taxable Value", totalLabel = "TOTAL", payableLabel, inset = 0 } = props;
  const { grand, balance } = invoice.totals;
  // The order here is the order on paper. The balance row appears only above zero: a grand total
  // of 1180 with a balance of 180 prints both, while a balance of 0 or less prints no such row.
  const rows: TotalsRow[] = [
    ...taxableRows(invoice, taxableLabel, props),
    ...adjustmentRows(invoice, props),
    { key: "total", label: totalLabel, amount: grand },
    ...(payableLabel ? [{ key: "payable", label: payableLabel, amount: grand }] : []),
    ...settledRows(invoice, "Received"),
    ...(balance > 0 ? [{ key: "balance", label: "Balance", amount: balance }] : []),
  ];
  // Spread over the common row style, so the total's vertical padding of 3 replaces the usual 1,
  // and `totalStyle` has the last word.
  const total = { ...bold, marginVertical: 2, paddingVertical: 3, ...props.totalStyle };
  return (
    <View style={{ width: "40%", marginLeft: "auto" }}>
      {rows.map(({ key, label, amount }) => (
        <View key={key} style={{ ...row, paddingHorizontal: inset, paddingVertical: 1, ...(key === "total" && total) }}>
          <Text style={{ ...share(), ...props.labelStyle }}>{label}</Text>
          <Text style={{ width: 92, textAlign: "right" }}>{formatRupees(amount, props.currency)}</Text>
        </View>
      ))}
    </View>
  );
}

/**
 * `style` is for the outer row and is taken out before the rest goes to `TotalsColumn`. Without
 * words the left section vanishes, and the column's automatic left margin still holds it at the
 * right edge.
 */
export function WordsAndTotals({ words, style, ...totals }: TotalsColumnProps & { words: string; style?: Style }) {
  return (
    <View wrap={false} style={{ ...spread, paddingTop: 10, ...style }}>
      <TextSection title="TOTAL AMOUNT (IN WORDS)" text={words} style={{ width: "52%" }} />
      <TotalsColumn {...totals} />
    </View>
  );
}
