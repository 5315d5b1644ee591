/*
 * Draws the Rows and Columns inputs side by side, bound to a form that the caller owns. Only
 * getInputProps is asked of that form, so the values and their validation stay with the caller.
 */
import { Group } from "@mantine/core";
import type { UseFormReturnType } from "@mantine/form";
import { FigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { GridForm } from "./grid.ts";

export function GridSizeFields({ form }: { form: Pick<UseFormReturnType<GridForm>, "getInputProps"> }) {
  return (
    <Group grow align="flex-start" gap="sm">
      <FigureInput label={translate("Rows")} withAsterisk decimals={0} {...form.getInputProps("rows")} />
      <FigureInput label={translate("Columns")} withAsterisk decimals={0} {...form.getInputProps("columns")} />
    </Group>
  );
}
