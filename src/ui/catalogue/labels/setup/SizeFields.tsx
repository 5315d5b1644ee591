/*
 * Edits a size choice, either one of the presets or three typed measures. The choice is owned by
 * the parent, and every edit sends back a whole new one. The size worked out from it supplies the
 * fault text and the starting values when the select changes.
 */
import { NativeSelect, SimpleGrid, Text } from "@mantine/core";
import type { LabelSize } from "#shared/labels/labelSettings.ts";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import type { TypedNumber } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";
import { barcodeLabelSizes, effectiveSize, type SizeChoice } from "./labelSize.ts";

interface SizeFieldsProps {
  value: SizeChoice;
  onChange(value: SizeChoice): void;
  disabled: boolean;
}

export function SizeFields({ value, onChange, disabled }: SizeFieldsProps) {
  const { size, fault } = effectiveSize(value);
  // One fault covers the three measures together, so it marks all of them and not just the one out
  // of range.
  const side = (name: keyof LabelSize) => ({
    value: value[name],
    onChange: (typed: TypedNumber) => onChange({ ...value, [name]: typed }),
    error: Boolean(fault),
    disabled,
  });
  // Changing the select copies the size in force into the custom fields. Going from 40x30 to
  // custom therefore starts at width 40 and height 30.
  return (
    <>
      <NativeSelect
        label={translate("Label size")}
        data={[
          ...barcodeLabelSizes.map(({ value, label }) => ({ value, label })),
          { value: "custom", label: translate("Custom size") },
        ]}
        value={value.key}
        disabled={disabled}
        onChange={({ target }) => onChange({ ...size, key: target.value })}
      />
      {value.key === "custom" && (
        <SimpleGrid cols={3} spacing="xs">
          <FigureInput label={translate("Width (mm)")} {...side("width")} />
          <FigureInput label={translate("Height (mm)")} {...side("height")} />
          <FigureInput label={translate("Gap (mm)")} {...side("gap")} />
        </SimpleGrid>
      )}
      {fault && (
        <Text role="alert" size="xs" c="red">
          {fault}
        </Text>
      )}
    </>
  );
}
