/*
 * Shows a voucher number that stays read-only until the user agrees to change it. The caller holds
 * the number and gets each typed change through onChange; only the lock is kept here. Edit asks
 * and unlocks, and Enter locks the field again without undoing what was typed.
 */
import { Stack, TextInput } from "@mantine/core";
import { useRef, useState } from "react";
import { readText } from "#shared/values/texts.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { readField } from "#ui/core/kit/fields/inputFilters.ts";
import { translate } from "#ui/i18n/index.ts";
import { BlockHeading, LinkButton } from "../parts.tsx";

const confirmNumberEdit = () =>
  confirm({
    title: "Confirm Voucher Number Edit",
    message: "This will affect document uniqueness, Are you sure want to edit?",
    confirmLabel: "Yes",
    cancelLabel: "No",
  });

/** A reserved number, which can be typed over after a question. */
export function NumberField({
  title,
  value,
  onChange,
}: {
  title: string;
  value: string;
  onChange(number: string): void;
}) {
  const [isEditable, setEditable] = useState(false);
  const field = useRef<HTMLInputElement>(null);

  async function unlock() {
    // Turning back leaves the field locked and the focus where it was.
    if (!(await confirmNumberEdit())) return;
    setEditable(true);
    // The input may still be read-only here, as the new state reaches it with the next render.
    // Focusing and selecting work on a read-only input too.
    field.current?.focus();
    // A supplier's own number takes the place of the reserved one.
    field.current?.select();
  }

  return (
    <Stack gap={2}>
      <BlockHeading title={title}>
        <LinkButton label="Edit" onClick={unlock} />
      </BlockHeading>
      <TextInput
        ref={field}
        aria-label={translate(title)}
        variant={isEditable ? "default" : "filled"}
        readOnly={!isEditable}
        value={value}
        onChange={(event) => onChange(readField(event.currentTarget, readText))}
        onKeyDown={(event) => event.key === "Enter" && setEditable(false)}
      />
    </Stack>
  );
}
