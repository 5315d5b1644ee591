import { Select, type SelectProps } from "@mantine/core";
import { chooseByLetter } from "#ui/core/kit/fields/chooseByLetter.ts";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { translate } from "#ui/i18n/index.ts";
import { cachedTaxList, selectActiveTaxList, selectOfferedTaxes, taxLabel } from "./store.ts";

interface TaxSelectProps extends Omit<SelectProps, "onChange" | "data"> {
  onChange(code: string): void;
}

/**
 * Picks a tax code, which is "None" alone in a business without GST. It always shows the stored code, even one that the
 * settings no longer offer.
 */
export function TaxSelect({ value, onChange, ...select }: TaxSelectProps) {
  useKeptFresh(cachedTaxList);
  const taxList = useAppSelector(selectActiveTaxList);
  const offered = useAppSelector(selectOfferedTaxes);
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  const codes = new Set(isGstEnabled ? offered.map(({ code }) => code) : ["GST_NONE"]);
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
