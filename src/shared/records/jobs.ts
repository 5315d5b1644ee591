import type { VoucherRow } from "./vouchers.ts";

// Service jobs live only on the server.

/** "YYYY-MM-DD HH:mm:ss" on the shop's own clock, unlike a stored stamp of that form, which is in UTC. */
type LocalTime = string;

/** What a list shows of a job. */
export interface LightJob {
  id: number;
  reference_number: string;
  party_id: number;
  party: { name: string | null } | null;
  product_id: number;
  product: { name: string | null } | null;
  status: string | null;
  ordered_date: LocalTime | null;
  expected_delivery_date: LocalTime | null;
  /** Where a server sends it, it stands for the time of `expected_delivery_date`. */
  expected_delivery_time?: string | null;
  actual_delivery_date: LocalTime | null;
  created_at: string;
  voucher_id: number | null;
  voucher: Pick<VoucherRow, "grand_total" | "paid_amount"> | null;
}

export interface ServiceJob extends LightJob {
  party: { name: string | null; phone_number: string | null; email: string | null } | null;
  /** The user id of whoever works on it. */
  assigned_to: number | null;
  assigned_to_name: string | null;
  in_warranty: boolean | number;
  internal_status: string | null;
  custom_attributes: string | null;
}

export interface ServiceNote {
  id: number;
  service_job_id: number;
  note: string;
  type: string;
  user_id: number;
  created_at: string;
}

export interface ServicePhoto {
  id: number;
  service_job_id: number;
  /** The picture's address. */
  file_path: string;
  uploaded_by: number;
}

export interface ServiceConsumable {
  id: number;
  service_job_id: number;
  product_id: number;
  product: { id: number; name: string | null } | null;
  type: "part" | "labour" | null;
  quantity: number;
}

/** What a list shows of a job's invoice. */
export interface LightServiceInvoice
  extends Pick<VoucherRow, "id" | "voucher_number" | "voucher_date" | "grand_total" | "paid_amount">,
    Partial<Pick<VoucherRow, "syncstamp" | "is_sample_data">> {
  created_at: string;
  party?: { name: string | null } | null;
  /** These three only when the costs were asked for. */
  tax_total?: number | null;
  cess_total?: number | null;
  items?: { quantity: number; cost_price: number | null }[];
}
