/*
 * Boils four lists of untaxed supplies down to one row each, with separate totals for nil-rated,
 * exempt and non-GST supplies.
 */
import type { Gstr1ExemptRow, Gstr1ExemptSupplies } from "#shared/records/index.ts";
import { totalOf } from "../../frame/totals.ts";

/**
 * The order here is the order of the rows. `list` only says where to read and is left out of the
 * result.
 */
const kinds = [
  { list: "withGSTIN", sply_ty: "INTRB2B", description: "Inter-State supplies to registered persons" },
  { list: "withoutGSTIN", sply_ty: "INTRB2C", description: "Inter-State supplies to unregistered persons" },
  { list: "intrawithReg", sply_ty: "INTRAB2B", description: "Intra-State supplies to registered persons" },
  { list: "intrawithoutReg", sply_ty: "INTRAB2C", description: "Intra-State supplies to unregistered persons" },
] as const;

/** The four rows of untaxed supplies, for the screen and the file alike. */
export function exemptTotals(supplies: Gstr1ExemptSupplies) {
  return kinds.map(({ list, ...kind }) => {
    // A list with a single GST_EXEMPT row of 200 gives `expt_amt` 200 and zero for the other two.
    const sumOf = (code: Gstr1ExemptRow["taxCode"]) =>
      totalOf(
        supplies[list].filter(({ taxCode }) => taxCode === code),
        "totalValue",
      );
    return { ...kind, nil_amt: sumOf("GST_ZERO"), expt_amt: sumOf("GST_EXEMPT"), ngsup_amt: sumOf("GST_NONE") };
  });
}
