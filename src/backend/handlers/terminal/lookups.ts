/*
 * Answers a PIN code with its post office and passes on the image download from its neighbour.
 */
import { FormatResponse } from "#shared/bridge/envelope.ts";
import { guardedOperation } from "../frame/operation.ts";
import { findPostOffice } from "./pincodeDirectory.ts";

export { fetchRemoteImage } from "./remoteImage.ts";

const LOOKUP_FAILED = "Unable to lookup pincode";

export const lookupPincode = guardedOperation({
  async run(pincode: string | number | null | undefined) {
    // Takes text or a number: " 504293 " and 504293 both become "504293", while 50429 is one digit
    // short and is refused without a search.
    const digits = String(pincode ?? "").trim();
    if (!/^\d{6}$/.test(digits)) return FormatResponse(false, "Invalid pincode", null);
    return FormatResponse(true, "Successfully retrieved pincode", await findPostOffice(Number(digits)));
  },
  logAs: LOOKUP_FAILED,
  failed: () => FormatResponse(false, LOOKUP_FAILED, null),
});
