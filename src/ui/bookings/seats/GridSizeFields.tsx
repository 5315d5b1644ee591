import { Group, NumberInput } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { translate } from "#ui/i18n/index.ts";
import type { GridForm } from "./grid.ts";

export function GridSizeFields({ form }: { form: Pick<UseFormReturnType<GridForm>, "getInputProps"> }) {
  return (
    <Group grow align="flex-start" gap="sm">
      <NumberInput label={translate("Rows")} withAsterisk allowNegative={false} {...form.getInputProps("rows")} />
      <NumberInput label={translate("Columns")} withAsterisk allowNegative={false} {...form.getInputProps("columns")} />
    </Group>
  );
}
