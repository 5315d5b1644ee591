/*
 * Draws one setting as a switch with its label on the left. The stored value may be of any kind
 * that `isFlagOn` reads, while the parent gets a plain boolean back and has to turn it into the
 * kind it stores. The row keeps no state, so the switch moves only when the parent passes the
 * changed value in.
 */
import { Group, Switch, Tooltip } from "@mantine/core";
import { IconInfoCircle } from "@tabler/icons-react";
import { isFlagOn } from "#shared/values/flags.ts";
import { translate } from "#ui/i18n/index.ts";

interface SettingToggleRowProps {
  label: string;
  description?: string;
  /** Shown on an info mark after the label. */
  hint?: string;
  disabled?: boolean;
  value: unknown;
  onChange(isOn: boolean): void;
}

export function SettingToggleRow({ label, description, hint, disabled, value, onChange }: SettingToggleRowProps) {
  // A span, because it ends up inside the switch's label element, where HTML allows no block
  // elements.
  const title = (
    <Group component="span" gap={6} fw={500}>
      {translate(label)}
      {hint && (
        <Tooltip label={translate(hint)}>
          <IconInfoCircle
            size={15}
            color="var(--mantine-color-dimmed)"
            // Who taps it to read the hint does not mean the switch.
            onClick={(event) => event.preventDefault()}
          />
        </Tooltip>
      )}
    </Group>
  );
  return (
    <Switch
      label={title}
      description={description && translate(description)}
      disabled={disabled}
      labelPosition="left"
      withThumbIndicator={false}
      styles={{ body: { justifyContent: "space-between", alignItems: "center" }, description: { marginTop: 0 } }}
      checked={isFlagOn(value)}
      onChange={(event) => onChange(event.currentTarget.checked)}
    />
  );
}
