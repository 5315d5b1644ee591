import { defaultLabelSize, isPrintableSize, type LabelSize } from "#shared/labels/labelSettings.ts";
import type { TypedNumber } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";

const inches = (millimetres: number) => (millimetres / 25.4).toFixed(2);

const preset = (width: number, height: number) => ({
  value: `${width}x${height}`,
  label: `${width} × ${height} mm (${inches(width)} × ${inches(height)} in)`,
  size: { ...defaultLabelSize, width, height },
});

export const barcodeLabelSizes = [preset(50, 25), preset(50, 30), preset(40, 30), preset(38, 25)];

/** A preset's key or "custom", with what stands in the three custom fields. */
export type SizeChoice = { key: string } & Record<keyof LabelSize, TypedNumber>;

export const defaultSizeChoice: SizeChoice = { key: "50x25", ...defaultLabelSize };

const typedNumber = (typed: TypedNumber) => (typed === "" ? Number.NaN : typed);

/** While a custom size is out of range the usual one is shown, with the fault that bars printing. */
export function effectiveSize(choice: SizeChoice): { size: LabelSize; fault?: string } {
  const size = barcodeLabelSizes.find(({ value }) => value === choice.key)?.size ?? {
    width: typedNumber(choice.width),
    height: typedNumber(choice.height),
    gap: typedNumber(choice.gap),
  };
  if (isPrintableSize(size)) return { size };
  return { size: defaultLabelSize, fault: translate("Use width 20–150 mm, height 20–500 mm, and gap 0–25 mm.") };
}
