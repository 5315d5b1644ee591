/*
 * Lets the user type a number of copies or step it by one. The typed value is shown as it stands,
 * but the buttons count from its effective value, which is never below one.
 */
import { Group, Text, Tooltip } from "@mantine/core";
import { IconMinus, IconPlus } from "@tabler/icons-react";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translate } from "#ui/i18n/index.ts";

/** An empty field means one copy. */
export const copiesOf = (typed: number) => Math.max(1, typed);

export function CopiesField({ value, onChange }: { value: number; onChange(value: number): void }) {
  // With a value of 0 this is 1, so the minus button is off and the plus button gives 2, not 1.
  const copies = copiesOf(value);
  return (
    <Group gap={4} wrap="nowrap">
      <Tooltip label={translate("Copies count is applied per product.")}>
        <Text fw={500}>{translate("Copies")}</Text>
      </Tooltip>
      <IconButton label="Fewer copies" icon={IconMinus} disabled={copies === 1} onClick={() => onChange(copies - 1)} />
      <BillFigureInput
        notation="count"
        w={60}
        aria-label={translate("Copies")}
        placeholder="1"
        styles={{ input: { textAlign: "center" } }}
        value={value}
        onChange={onChange}
      />
      <IconButton label="More copies" icon={IconPlus} onClick={() => onChange(copies + 1)} />
    </Group>
  );
}
