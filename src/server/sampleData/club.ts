import type { Dayjs } from "dayjs";
import { localDay } from "#shared/dates.ts";
import type { Settings } from "../settings/settings.ts";
import { applicableTax, type Party } from "./masters.ts";
import type { SampleSet } from "./sampleSet.ts";

const plans = [
  { name: "Monthly", months: 1, price: 1500 },
  { name: "Quarterly", months: 3, price: 4000 },
  { name: "Annual", months: 12, price: 13_500 },
];

const leads = [
  { name: "Rohit Verma", lead_status: "new", notes: "Asked about morning batches" },
  { name: "Sneha Kulkarni", lead_status: "interested", notes: "Wants a trial session" },
  { name: "Imran Pasha", lead_status: "open", notes: "Comparing the annual plan" },
];

const women = ["Anita", "Priya", "Harpreet"];

/** A package with its plans, the retail customers as members, and leads to follow up in the coming days. */
export function addClubRecords(set: SampleSet, at: Dayjs, settings: Settings, parties: Party[]): void {
  const tax_code = applicableTax(settings, "GST_5");
  const service = { type: "service", hsn: "999723", unit: "UNT", tax_code, is_tax_included: 1, is_subscribable: 1 };
  const gym = set.add("catalog_product", at, () => ({ ...service, name: "Gym Membership", code: "DEMOGYM" }));

  for (const { name, months, price } of plans) {
    set.add("catalog_product", at, (id) => ({
      ...service,
      name,
      code: `DEMOGYM${months}`,
      sale_price: price,
      parent_product: gym.id,
      sub_type: "plan",
      plan: { ...set.row(at), product_id: id, interval: months, interval_unit: "month", is_sample_data: 1 },
    }));
  }

  for (const { name, phone_number } of parties.filter(({ gstin }) => !gstin)) {
    set.add("member", at, () => ({
      member_name: name,
      mobile: phone_number,
      member_id: set.nextNumber("member"),
      gender: women.some((firstName) => name.startsWith(firstName)) ? "female" : "male",
      age: set.between(22, 48),
    }));
  }

  leads.forEach((lead, days) => {
    set.add("enquiry", set.now.subtract(days, "day"), () => ({
      ...lead,
      mobile: set.phone(),
      product_id: gym.id,
      status: 1,
      followup_date: localDay(set.now.add(days, "day").toDate()),
    }));
  });
}
