/*
 * Holds the table of unit codes as value and label pairs, and narrows it to the options that a
 * unit field offers. The setting is parsed to a list of codes, an empty list gives way to the
 * defaults, and the hook filters the table by the result. So the options keep the table's order,
 * not the setting's, and a code that the table lacks gets no option.
 */
import { useMemo } from "react";
import { type BusinessSettings, settingList } from "#shared/records/settings.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";

/** The unit quantity codes of GST returns. Their names are official and are not translated. */
export const unitQuantityCodes = Object.entries({
  PCS: "PIECES",
  UNT: "UNITS",
  KGS: "KILOGRAMS",
  GMS: "GRAMMES",
  PAC: "PACKS",
  LTR: "LITRES",
  MLR: "MILLI LITRES",
  BOX: "BOX",
  BAG: "BAGS",
  BAL: "BALE",
  BDL: "BUNDLES",
  BKL: "BUCKLES",
  BOU: "BILLION OF UNITS",
  BTL: "BOTTLES",
  BUN: "BUNCHES",
  CAN: "CANS",
  CCM: "CUBIC CENTIMETERS",
  CMS: "CENTIMETERS",
  CBM: "CUBIC METERS",
  CTN: "CARTONS",
  DOZ: "DOZENS",
  DRM: "DRUMS",
  GGK: "GREAT GROSS",
  GRS: "GROSS",
  GYD: "GROSS YARDS",
  KLR: "KILOLITRE",
  KME: "KILOMETRE",
  MLT: "MILILITRE",
  MTR: "METERS",
  MTS: "METRIC TON",
  NOS: "NUMBERS",
  OTH: "OTHERS",
  PRS: "PAIRS",
  SET: "SETS",
  ROL: "ROLLS",
  SQF: "SQUARE FEET",
  SQM: "SQUARE METERS",
  SQY: "SQUARE YARDS",
  TBS: "TABLETS",
  TGM: "TEN GROSS",
  THD: "THOUSANDS",
  TON: "TONNES",
  TUB: "TUBES",
  UGS: "US GALLONS",
  YDS: "YARDS",
}).map(([value, label]) => ({ value, label }));

export const defaultUnitCodes = ["UNT", "PCS"];

export function parseUnitCodes(units: BusinessSettings["units"]): string[] {
  const codes = settingList(units);
  return codes.length > 0 ? codes : defaultUnitCodes;
}

/** The units that the business uses, and a record's own even when the business no longer does. */
export function useUnitOptions(storedCode?: string | null) {
  const { units } = useSettings();
  return useMemo(() => {
    // With no units set and a stored "KGS", the codes are UNT, PCS and KGS, and the options come
    // out as PCS, UNT, KGS. An absent stored code matches no entry.
    const codes = [...parseUnitCodes(units), storedCode];
    return unitQuantityCodes.filter(({ value }) => codes.includes(value));
  }, [units, storedCode]);
}
