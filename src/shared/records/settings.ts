import { parseList } from "../values/json.ts";

/** Read with `isFlagOn`: the server may hand a flag back as a number or as text. */
type Flag = number | string | boolean;
/** Read with `toNumber`. */
type Figure = number | string;
/** Read with `settingList`. */
type JsonList = string | string[];

/** The settings of one business. They live on the server; a key that was never saved is absent. */
export interface BusinessSettings {
  business_name?: string | null;
  business_phone?: string | null;
  gstin?: string | null;
  pan?: string | null;
  place_of_supply?: Figure | null;
  logo?: string | null;
  business_address?: string | null;
  city?: string | null;
  state?: Figure | null;
  pincode?: string | null;
  language?: string | null;
  currency?: string | null;
  units?: JsonList | null;
  gst_enable?: Flag | null;
  tax?: JsonList | null;
  default_tax?: string | null;
  account_number?: string | null;
  card_holder_name?: string | null;
  ifsc_code?: string | null;
  bank?: string | null;
  branch_name?: string | null;
  notes?: string | null;
  upi_payment?: string | null;
  /** A ready picture of the payment code, which another server may hold. */
  qr_image?: string | null;
  terms_and_conditions?: string | null;
  signature?: string | null;
  is_thermal_print?: Flag | null;
  enable_product_attribute_thermal?: Flag | null;
  enable_terms_and_condition_thermal?: Flag | null;
  print_preferences_enable?: Flag | null;
  print_original_copy?: Flag | null;
  print_transporter_copy?: Flag | null;
  print_supplier_copy?: Flag | null;
  invoice_theme?: Figure | null;
  invoice_color?: string | null;
  rp_enabled?: Flag | null;
  rp_rate?: Figure | null;
  rp_min_sale_amt?: Figure | null;
  reward_point?: Figure | null;
  rp_per_ruppee?: Figure | null;
  rp_exchange_rate?: Figure | null;
  rp_min_redeem?: Figure | null;
  rp_slot_reservation?: Flag | null;
  due_days?: Figure | null;
  grace_period?: Figure | null;
  max_members?: Figure | null;
  group_discount_2_members?: Figure | null;
  group_discount_3_members?: Figure | null;
  group_discount_4_members?: Figure | null;
  auto_checkout_enable?: Flag | null;
  auto_checkout_hours?: Figure | null;
  auto_checkout_minutes?: Figure | null;
  color1?: string | null;
  color2?: string | null;
  textColor?: string | null;
  allowed_leaves?: Figure | null;
  default_working_hours?: Figure | null;
  week_off?: JsonList | null;
  enquiry_form_url?: string | null;
  is_order_notify?: Flag | null;
  is_membership_notify?: Flag | null;
  is_leads_notify?: Flag | null;
  is_low_stock_notify?: Flag | null;
  is_whatsapp_notify?: Flag | null;
}

/** A setting that the server keeps as the JSON text of a list; anything unreadable is an empty list. */
export function settingList(value: JsonList | null | undefined): string[] {
  return parseList(value).map(String);
}
