import { Group } from "@mantine/core";
import type { ReactNode } from "react";

/** Puts a second control right of a field's input, under the field's own label and above its error. */
export const besideInput = (control: ReactNode) => (input: ReactNode) => (
  <Group gap="xs" wrap="nowrap" align="flex-start">
    <div style={{ flex: 1 }}>{input}</div>
    {control}
  </Group>
);
