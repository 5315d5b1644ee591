import type { Invoice } from "../../model/invoice.ts";
import type { MembershipLayout } from "./layouts.ts";

/** What every block of the sheet is given. */
export interface BillProps {
  invoice: Invoice;
  layout: MembershipLayout;
  /** The bill is taxed within the state, by CGST and SGST. */
  isSameState: boolean;
}

/** The taxes that a bill is split into, each with its share of a line's rate. */
export function taxesOf({ isSameState }: Pick<BillProps, "isSameState">) {
  const halves = [
    { key: "cgst", label: "CGST", share: 0.5 },
    { key: "sgst", label: "SGST", share: 0.5 },
  ] as const;
  return isSameState ? halves : ([{ key: "igst", label: "IGST", share: 1 }] as const);
}
