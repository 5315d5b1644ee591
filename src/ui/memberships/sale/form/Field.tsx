import { Stack, Text } from "@mantine/core";
import type { ReactNode } from "react";
import { BlockHeading } from "#ui/vouchers/index.ts";

interface FieldProps {
  title: string;
  isRequired?: boolean;
  /** At the right of the heading. */
  controls?: ReactNode;
  children: ReactNode;
}

export function Field({ title, isRequired, controls, children }: FieldProps) {
  const mark = isRequired && (
    <Text size="xs" c="red" ml={-3} aria-hidden>
      *
    </Text>
  );
  return (
    <Stack gap={2}>
      <BlockHeading title={title} beside={mark}>
        {controls}
      </BlockHeading>
      {children}
    </Stack>
  );
}
