import { Select, type SelectProps } from "@mantine/core";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { cachedTaxList, selectActiveTaxList, selectOfferedTaxes, taxLabel } from "./store.ts";

interface TaxSelectProps extends Omit<SelectProps, "onChange" | "data"> {
  onChange(code: string): void;
  /** Offers "None" alone, for a business without GST. */
  withoutGst?: boolean;
}

/** Picks a tax code. It always shows the stored code, even one that the settings no longer offer. */
export function TaxSelect({ value, onChange, withoutGst, ...select }: TaxSelectProps) {
  useKeptFresh(cachedTaxList);
  const taxList = useAppSelector(selectActiveTaxList);
  const offered = useAppSelector(selectOfferedTaxes);
  const codes = new Set(withoutGst ? ["GST_NONE"] : offered.map(({ code }) => code));
  if (value) codes.add(value);
  const data = [...codes].map((code) => ({ value: code, label: taxLabel(taxList, code) }));
  return <Select {...select} data={data} value={value || null} onChange={(code) => code && onChange(code)} />;
}
