/*
 * Joins the taxes on offer with the stored code and shows them in a select. Labels come from the
 * full tax list, so a code no longer on offer keeps its name. Clearing the select reports nothing;
 * an empty code reaches the caller only through `chooseByLetter`.
 */
import { Select, type SelectProps } from "@mantine/core";
import { chooseByLetter } from "#ui/core/kit/fields/chooseByLetter.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { translate } from "#ui/i18n/index.ts";
import { cachedTaxList, selectActiveTaxList, selectOfferedTaxes, taxLabel } from "./store.ts";

interface TaxSelectProps extends Omit<SelectProps, "onChange" | "data"> {
  onChange(code: string): void;
}

/** Picks a tax code, also while GST is off. It always shows the stored one, even if the settings no longer offer it. */
export function TaxSelect({ value, onChange, ...select }: TaxSelectProps) {
  useKeptFresh(cachedTaxList);
  const taxList = useAppSelector(selectActiveTaxList);
  const offered = useAppSelector(selectOfferedTaxes);
  // A set, so a stored code that is also on offer appears once; otherwise it comes last.
  const codes = new Set(offered.map(({ code }) => code));
  if (value) codes.add(value);
  const data = [...codes].map((code) => ({ value: code, label: taxLabel(taxList, code) }));
  return (
    <Select
      placeholder={translate("Select Tax")}
      {...select}
      data={data}
      value={value || null}
      onChange={(code) => code && onChange(code)}
      onKeyDownCapture={(event) => chooseByLetter(event, () => onChange(""))}
    />
  );
}
