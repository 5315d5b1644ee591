/*
 * Holds the checks for the party form; each gives a message, or null when the value passes.
 */
import { GSTIN_PATTERN, PAN_PATTERN } from "#shared/values/identifiers.ts";
import { optionalMatch } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";

const EMAIL_PATTERN = /^[a-zA-Z0-9._%+-]+@[a-zA-Z0-9.-]+\.[a-zA-Z]{2,}$/;

/**
 * Length is checked first: "98400" fails on it, while "98400abcde" has ten characters and fails on
 * the digits. `AddressDetailsDialog` uses this check too.
 */
export function phoneFault(phone: string): string | null {
  if (phone.length !== 10) return translate("phoneNumberMustBeTenDigits");
  return /^\d*$/.test(phone) ? null : translate("Invalid phone number");
}

function nameFault(name: string): string | null {
  if (!name.trim()) return translate("Please enter party name");
  return name.trim().length < 2 ? translate("Please enter at least 2 characters") : null;
}

export const partyRules = {
  name: nameFault,
  // An empty number gets its own message instead of the one about length.
  phone_number: (phone: string) => (phone ? phoneFault(phone) : translate("Please enter party phone number")),
  gstin: optionalMatch(GSTIN_PATTERN, { message: "Invalid GSTIN" }),
  pan: optionalMatch(PAN_PATTERN, { message: "Invalid PAN number" }),
  email: optionalMatch(EMAIL_PATTERN, { message: "Invalid Email" }),
};
