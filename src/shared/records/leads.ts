import type { ProductRow } from "./catalogue.ts";
import type { EnquiryRow } from "./club.ts";
import type { FormNumber } from "./columns.ts";

/** A lead as its form sends it. */
export interface LeadFields
  extends Pick<EnquiryRow, "name" | "lead_status">,
    Partial<Pick<EnquiryRow, "mobile" | "notes" | "followup_date" | "created_by" | "updated_by" | "created_at">> {
  status: boolean | number;
  product_id?: FormNumber;
}

export interface LeadGraph extends EnquiryRow {
  product: ProductRow | null;
}

type ListedColumns = "id" | "name" | "mobile" | "product_id" | "followup_date" | "status" | "lead_status";

/** What the list, its export and the calendar show of a lead. */
export interface LightLead
  extends Pick<EnquiryRow, ListedColumns | "created_at" | "sync_status" | "syncstamp" | "sync_message"> {
  product_name: string | null;
}
