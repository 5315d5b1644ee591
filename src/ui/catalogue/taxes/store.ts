import { createSelector } from "@reduxjs/toolkit";
import { defaultTaxList } from "#shared/gst/taxes.ts";
import type { TaxRow } from "#shared/records/index.ts";
import { settingList } from "#shared/records/settings.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { selectIsGstEnabled, selectSettings } from "#ui/core/settings/selectors.ts";
import { keptList } from "#ui/core/store/keptList.ts";
import type { RootState } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";

export interface TaxEntry extends TaxRow {
  /** A built-in code, which can be neither edited nor deleted. */
  is_default?: boolean;
}

export const readTaxes = async (server: ServerClient) => (await server.get<{ data: TaxEntry[] }>("taxes")).data;

export const cachedTaxList = keptList("cachedTaxList", "tax/fetchTaxList", ({ server }) => readTaxes(server));

const builtInTaxes: readonly TaxEntry[] = defaultTaxList.map((tax) => ({ ...tax, is_default: true }));

/** Every tax code of the business, by which lines are taxed; the built-in ones until the server has been asked. */
export function selectActiveTaxList(state: RootState): readonly TaxEntry[] {
  const fetched = cachedTaxList.select(state);
  return fetched.length > 0 ? fetched : builtInTaxes;
}

/** The codes that forms offer: those ticked in the settings, or all when none is. "None" leads, then by rate. */
export const selectOfferedTaxes = createSelector(
  [selectActiveTaxList, (state: RootState) => selectSettings(state).tax],
  (taxList, setting) => {
    const codes = settingList(setting);
    const ticked = taxList.filter(({ code }) => codes.includes(code));
    const rank = ({ code, rate }: TaxEntry) => (code === "GST_NONE" ? -1 : rate);
    return (ticked.length > 0 ? ticked : taxList).toSorted((a, b) => rank(a) - rank(b));
  },
);

/**
 * The code that the form of a plan or a court starts with. It is empty until the business has chosen a default, and the
 * form then asks. Who has GST switched off is not asked: the `usual` code waits until it is on.
 */
export const selectDefaultTax = (state: RootState, usual: string) =>
  selectIsGstEnabled(state) ? (selectSettings(state).default_tax ?? "") : usual;

export function taxLabel(taxList: readonly TaxEntry[], code: string | null | undefined): string {
  return translate(taxList.find((tax) => tax.code === code)?.label ?? code ?? "");
}
