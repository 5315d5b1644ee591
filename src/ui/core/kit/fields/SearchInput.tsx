/*
 * Renders a text field of type search that hands its caller the typed text instead of the event.
 */
import { TextInput, type TextInputProps } from "@mantine/core";
import { IconSearch } from "@tabler/icons-react";
import { translate } from "#ui/i18n/index.ts";

type SearchInputProps = Omit<TextInputProps, "onChange"> & { onChange(text: string): void };

/**
 * What else the caller passes is spread last, so its own `leftSection` or `aria-label` wins.
 */
export function SearchInput({ onChange, placeholder = "Search", ...input }: SearchInputProps) {
  return (
    <TextInput
      type="search"
      aria-label={translate(placeholder)}
      placeholder={translate(placeholder)}
      leftSection={<IconSearch size={15} />}
      onChange={(event) => onChange(event.currentTarget.value)}
      {...input}
    />
  );
}
