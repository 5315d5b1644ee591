import { Stack, Text, TextInput } from "@mantine/core";
import type { ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";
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

/** A field that is only read, as the party, the member and the package are in an edit. */
export function FixedField({ title, text }: { title: string; text: string | undefined }) {
  return (
    <Field title={title}>
      <TextInput aria-label={translate(title)} variant="filled" readOnly value={text ?? ""} />
    </Field>
  );
}
