/*
 * Holds the blank values, the checks and the request body of the new-business form. The keys of
 * businessRules match those of emptyBusiness, which is how the form pairs a rule with its field,
 * and toBusinessDetails shapes the values for sending.
 */
import { translate } from "#ui/i18n/index.ts";

export const emptyBusiness = {
  name: "",
  business_name: "",
  business_address: "",
  pincode: "",
  city: "",
  state: null as number | null,
  referral_code: "",
  gstin: "",
};

export type BusinessValues = typeof emptyBusiness;

/**
 * Fifteen characters, letters in capitals: 27ABCDE1234F1Z5 passes, and the same in small letters
 * does not.
 */
const GSTIN = /^\d{2}[A-Z]{5}\d{4}[A-Z][A-Z\d][A-Z][A-Z\d]$/;
/**
 * Six characters, without I, O, 0 and 1.
 */
const REFERRAL_CODE = /^[A-HJ-NP-Z2-9]{6}$/;

/** Each rule answers its message, or null when the value is good. */
export const businessRules = {
  business_name: (name: string) => (name.trim() ? null : translate("Please enter the business name")),
  business_address(address: string) {
    if (!address.trim()) return translate("Please enter the address");
    return address.trim().length < 10 ? translate("Business address must be atleast 10 characters") : null;
  },
  pincode(pincode: string) {
    if (!pincode) return translate("postalCodeIsRequired");
    return /^[1-9]\d{5}$/.test(pincode) ? null : translate("Invalid Postal Code");
  },
  gstin: (gstin: string) => (!gstin || GSTIN.test(gstin) ? null : translate("Invalid GST")),
  referral_code: (code: string) =>
    !code || REFERRAL_CODE.test(code) ? null : translate("Invalid referral code format"),
};

/** What the server is sent. The user gives their own name with their first business only. */
export function toBusinessDetails(
  { name, gstin, referral_code, state, ...required }: BusinessValues,
  isFurther: boolean,
) {
  // A state of null goes out as an empty string, while a blank GSTIN or referral code is left out
  // altogether.
  return {
    ...required,
    state: state ?? "",
    ...(!isFurther && { name }),
    ...(gstin && { gstin }),
    ...(referral_code && { referral_code }),
  };
}
