import type { BusinessSettings } from "../records/settings.ts";
import { toNumber } from "../values/money.ts";

/** States and union territories by GST state code. Records store the code; screens show the name. */
export const stateList = [
  { value: 1, label: "Jammu And Kashmir" },
  { value: 2, label: "Himachal Pradesh" },
  { value: 3, label: "Punjab" },
  { value: 4, label: "Chandigarh" },
  { value: 5, label: "Uttarakhand" },
  { value: 6, label: "Haryana" },
  { value: 7, label: "Delhi" },
  { value: 8, label: "Rajasthan" },
  { value: 9, label: "Uttar Pradesh" },
  { value: 10, label: "Bihar" },
  { value: 11, label: "Sikkim" },
  { value: 12, label: "Arunachal Pradesh" },
  { value: 13, label: "Nagaland" },
  { value: 14, label: "Manipur" },
  { value: 15, label: "Mizoram" },
  { value: 16, label: "Tripura" },
  { value: 17, label: "Meghalaya" },
  { value: 18, label: "Assam" },
  { value: 19, label: "West Bengal" },
  { value: 20, label: "Jharkhand" },
  { value: 21, label: "Odisha" },
  { value: 22, label: "Chhattisgarh" },
  { value: 23, label: "Madhya Pradesh" },
  { value: 24, label: "Gujarat" },
  { value: 25, label: "Daman And Diu (old)" },
  { value: 26, label: "Dadra & Nagar Haveli and Daman & Diu" },
  { value: 27, label: "Maharashtra" },
  { value: 28, label: "Andhra Pradesh (Old)" },
  { value: 29, label: "Karnataka" },
  { value: 30, label: "Goa" },
  { value: 31, label: "Lakshadweep" },
  { value: 32, label: "Kerala" },
  { value: 33, label: "Tamil Nadu" },
  { value: 34, label: "Puducherry" },
  { value: 35, label: "Andaman And Nicobar islands" },
  { value: 36, label: "Telangana" },
  { value: 37, label: "Andhra Pradesh" },
  { value: 38, label: "Ladakh" },
  { value: 97, label: "Other Territory" },
];

/** The name of a state code, which may be held as text; empty for a code that is not known. */
export function stateName(code: number | string | null | undefined): string {
  return stateList.find((state) => state.value === Number(code))?.label ?? "";
}

export interface Registration {
  place_of_supply?: number | string | null;
  gstin?: string | null;
}

/** The state of a party or a business: its place of supply, else the one whose code its GSTIN begins with. */
export function stateOf(holder: Registration | null | undefined): number | null {
  const registered = toNumber(holder?.gstin?.trim().slice(0, 2));
  return toNumber(holder?.place_of_supply) || (stateName(registered) ? registered : null);
}

export function homeStateOf(settings: Pick<BusinessSettings, "place_of_supply" | "gstin">): number | null {
  return stateOf(settings);
}
