/*
 * Turns a stored member into form values and judges what is typed into them. `memberFormOf` fills
 * the gaps of a partial member, and `memberRules` gives one check per field, each returning a
 * translated fault or null. The rules for mobile numbers also need the known members, to find
 * duplicates.
 */
import type { LightMember, MemberFields, MemberRow } from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";

export const genders = [
  { value: "male", label: "Male" },
  { value: "female", label: "Female" },
  { value: "other", label: "Other" },
];

/**
 * The keys are the field names of a member, which lets `measured` look a unit up by field.
 */
export const measurementUnits = { weight: "kg", height: "cm" };

export interface MemberForm {
  member_name: string;
  mobile: string;
  member_id: string;
  /**
   * Figures are numbers or text because an empty field holds "".
   */
  age: number | string;
  weight: number | string;
  height: number | string;
  trainer_id: number | null;
  dob: string | null;
  gender: string | null;
  photo: string | null;
  custom_attributes: string;
  training_plan_ids: number[];
}

/**
 * For age, weight and height `||` also turns a stored 0 into an empty field, where `??` would show
 * the 0.
 */
export function memberFormOf(member: Partial<MemberRow>, training_plan_ids: number[] = []): MemberForm {
  return {
    member_name: member.member_name ?? "",
    mobile: member.mobile ?? "",
    member_id: member.member_id ?? "",
    age: member.age || "",
    weight: member.weight || "",
    height: member.height || "",
    trainer_id: member.trainer_id ?? null,
    dob: member.dob || null,
    gender: member.gender || null,
    photo: member.photo || null,
    custom_attributes: member.custom_attributes ?? "",
    training_plan_ids,
  } satisfies MemberFields;
}

/** What was typed into a search is the new member's mobile number if it can be one, else their name. */
export function autoFilled(search = ""): Partial<MemberRow> {
  const text = search.trim();
  // The ten digits must stand together: "98765 43210" becomes a name.
  return /^\d{10}$/.test(text) ? { mobile: text } : { member_name: text };
}

type KnownMember = Pick<LightMember, "id" | "mobile">;

/**
 * Only the members' numbers are trimmed here; the caller has to trim `mobile`.
 */
function isMobileTaken(members: readonly KnownMember[], mobile: string): boolean {
  return members.some((member) => member.mobile.trim() === mobile);
}

function nameFault(name: string): string | null {
  if (!name.trim()) return translate("Please enter member name");
  // Outer spaces do not count, so " A " has one character and is refused.
  return name.trim().length < 2 ? translate("Please enter at least 2 characters") : null;
}

function ageFault(age: number | string): string | null {
  // Number("") is 0, so without the first test an age left empty would be refused as too low.
  if (age !== "" && Number(age) < 1) return translate("Age must be at least 1");
  return Number(age) > 120 ? translate("Age must be at most 120") : null;
}

/** A weight in kilograms or a height in centimetres has at most three digits. */
export const measureFault = (value: number | string) =>
  Number(value) >= 1000 ? translate("Please enter a valid no") : null;

/** A number that the edited member already has is not tested again: another terminal may have given it to a second. */
export function memberRules(members: readonly KnownMember[], edited?: KnownMember) {
  // The order decides which fault is shown: "98765" fails on its length, while "98765abcde" has
  // ten characters and fails on its digits. Duplicates are looked up last, for a well-formed
  // number.
  function mobileFault(typed: string): string | null {
    const mobile = typed.trim();
    if (!mobile) return translate("Please enter member mobile number");
    if (mobile.length !== 10) return translate("Mobile number must be 10 digits");
    if (!/^\d+$/.test(mobile)) return translate("Invalid mobile number");
    // For a new member `edited` is undefined and equals no number, so the lookup takes place.
    const isTaken = mobile !== edited?.mobile.trim() && isMobileTaken(members, mobile);
    return isTaken ? translate("Phone number already exists") : null;
  }
  return {
    member_name: nameFault,
    mobile: mobileFault,
    // A number made of spaces alone counts as missing.
    member_id: (number: string) => (number.trim() ? null : translate("Please enter member number")),
    age: ageFault,
    weight: measureFault,
    height: measureFault,
  };
}

/** A weight or height with its unit. */
export function measured(member: Pick<LightMember, "weight" | "height">, field: "weight" | "height"): string {
  // A weight of 70 gives "70 kg"; null or 0 gives "-".
  return member[field] ? `${member[field]} ${measurementUnits[field]}` : "-";
}
