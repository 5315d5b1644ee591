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

const settled = ["converted", "closed", "not_interested"];

/** Whether somebody still has to deal with a lead. Only an open one holds its mobile number. */
export const isOpenLead = (lead_status: unknown) => !settled.includes(String(lead_status));

export interface LeadGraph extends EnquiryRow {
  product: ProductRow | null;
}

export const listedLeadColumns = [
  "id",
  "name",
  "mobile",
  "product_id",
  "followup_date",
  "status",
  "lead_status",
  "created_at",
  "sync_status",
  "syncstamp",
  "sync_message",
] as const;

/** What the list, its export and the calendar show of a lead. */
export interface LightLead extends Pick<EnquiryRow, (typeof listedLeadColumns)[number]> {
  product_name: string | null;
}
