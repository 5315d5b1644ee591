/*
 * Turns a chosen period into the text of the GSTR-1 file and a list of faults. The GSTIN and the
 * period are checked first, so nothing is fetched when either is missing. The sections and the
 * online state are then read in parallel, and the same sections go to gstr1Json and fileFaults.
 * Being offline does not stop the export but adds a fault to the list.
 */
import { boundedDays, type PeriodBounds } from "#shared/time/periods.ts";
import { checkOnline } from "#ui/core/server/online.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import type { QuerySlice } from "#ui/core/store/querySlice.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import * as slices from "../../slices.ts";
import { type FileFault, fileFaults } from "./fileFaults.ts";
import { gstr1Json } from "./gstr1Json.ts";

const unreachable: FileFault = {
  message: "The server is out of reach, so bills of your other computers may be missing.",
  subjects: [],
};

/** Reads all seven sections afresh and answers the return's file with what is wrong in it. One failed section fails the whole. */
export const readGstr1Json =
  (bounds: PeriodBounds): AppThunk<Promise<{ text: string; faults: FileFault[] }>> =>
  async (dispatch, getState) => {
    const gstin = selectSettings(getState()).gstin?.trim().toUpperCase();
    if (!gstin) throw new Error("Enter the GSTIN of your business in the settings to export the GSTR-1 file.");
    const days = boundedDays(bounds);
    if (!days) throw new Error("Choose the period of the return to export the GSTR-1 file.");

    // Without `unwrap` a failed fetch would resolve with a rejected action, and Promise.all would
    // not notice it.
    const read = <Data>(slice: QuerySlice<Data, PeriodBounds>) => dispatch(slice.fetch(bounds)).unwrap();
    // Names and calls are matched by position, and b2cs stands before b2cl here. Both end up as
    // lists of Gstr1InvoiceLine, so a swap could pass the type check.
    const [isOnline, b2b, b2cs, b2cl, cdnr, cdnur, exempt, hsn] = await Promise.all([
      checkOnline(),
      read(slices.b2bSalesReport),
      read(slices.b2CSSalesReport),
      read(slices.b2CLSalesReport),
      read(slices.CDNRSalesReport),
      read(slices.CDNURSalesReport),
      read(slices.ExempSalesReport),
      read(slices.HSNSalesReport),
    ]).catch((cause) => {
      throw new Error("Error while fetching gstr-1 sales report", { cause });
    });
    const sections = { b2b, b2cl, b2cs, cdnr, cdnur, exempt, hsn };
    return {
      text: gstr1Json(gstin, days.lastDay, sections),
      faults: [...(isOnline ? [] : [unreachable]), ...fileFaults(gstin, days, sections)],
    };
  };
