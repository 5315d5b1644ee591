/*
 * Wraps a form's field properties into a text input for an HSN code, filtered to digits and
 * limited to `MOST_HSN_DIGITS` of them.
 */
import { TextInput } from "@mantine/core";
import { MOST_HSN_DIGITS } from "#shared/gst/hsn.ts";
import { digitInput, limited } from "#ui/core/kit/fields/inputFilters.ts";
import { translate } from "#ui/i18n/index.ts";

export function HsnField(props: Parameters<typeof digitInput>[0]) {
  return (
    <TextInput
      label={translate("HSN Code")}
      placeholder={translate("Enter HSN Code")}
      {...limited(digitInput(props), MOST_HSN_DIGITS)}
    />
  );
}
