import type { Invoice } from "../../model/invoice.ts";
import type { ChargedTax } from "../../model/rows.ts";
import type { MembershipLayout } from "./layouts.ts";

/** What every block of the sheet is given. */
export interface BillProps {
  invoice: Invoice;
  layout: MembershipLayout;
  taxes: ChargedTax[];
}
