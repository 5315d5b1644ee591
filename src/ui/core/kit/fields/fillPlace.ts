import { flushSync } from "react-dom";
import { stateOfPostOffice } from "#shared/gst/postalStates.ts";
import { api } from "../../bridge.ts";

interface PlaceForm {
  getValues(): { pincode: string; city: string };
  setValues(place: { city?: string; state: number | null }): void;
  getInputNode(field: "city"): HTMLElement | null;
}

let filling: Promise<void> | undefined;

/** Fills in the place of a full PIN code. A city that is typed meanwhile counts, and one typed afterwards replaces it. */
export function fillPlace(form: PlaceForm, pincode: string): void {
  filling = lookUpPlace(form, pincode);
}

/** Whoever saves right behind the PIN code waits for its place: the first look-up after a start reads the whole list. */
export const placeFilled = () => filling;

async function lookUpPlace(form: PlaceForm, pincode: string): Promise<void> {
  const before = form.getValues().city;
  const answer = await api.lookupPincode(pincode).catch(() => null);
  const { pincode: present, city } = form.getValues();
  if (!answer?.success || !answer.data || present !== pincode) return;
  const place = { state: stateOfPostOffice(answer.data), ...(city === before && { city: answer.data.Districtname }) };
  flushSync(() => form.setValues(place));
  const field = form.getInputNode("city");
  if (city === before && field instanceof HTMLInputElement && field === document.activeElement) field.select();
}
