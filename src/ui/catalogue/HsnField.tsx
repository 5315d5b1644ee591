import { TextInput } from "@mantine/core";
import { digitInput, limited } from "#ui/core/kit/fields/inputFilters.ts";
import { translate } from "#ui/i18n/index.ts";

const MOST_DIGITS = 9;

export function HsnField(props: Parameters<typeof digitInput>[0]) {
  return (
    <TextInput
      label={translate("HSN Code")}
      placeholder={translate("Enter HSN Code")}
      {...limited(digitInput(props), MOST_DIGITS)}
    />
  );
}
