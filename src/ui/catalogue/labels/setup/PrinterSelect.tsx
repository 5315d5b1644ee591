/*
 * Offers the printers held by the hook whose result is passed in as `list`, and hands a new choice
 * back to it. The component keeps no state of its own. While a read is running, both the select
 * and the refresh button are off and a loader stands where the chosen printer's dot would be.
 */
import { Box, Group, Loader, Select, Text } from "@mantine/core";
import { IconRefresh } from "@tabler/icons-react";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { SystemPrinter, usePrinters } from "./usePrinters.ts";

function PrinterOnlineDot({ printer }: { printer: SystemPrinter | undefined }) {
  // The option renderer looks its printer up by name and may find none, in which case no dot is
  // drawn.
  if (!printer) return null;
  const state = printer.isOnline ? translate("Online") : translate("Offline");
  return (
    <Box
      role="img"
      aria-label={state}
      title={state}
      flex="none"
      w={9}
      h={9}
      bdrs="50%"
      bg={printer.isOnline ? "green.7" : "gray.5"}
    />
  );
}

/**
 * The name is the value, so it is what `choose` receives and what the dot lookup compares. The
 * display name is only for reading.
 */
const optionOf = ({ name, displayName, isDefault }: SystemPrinter) => ({
  value: name,
  label: isDefault ? `${displayName} (${translate("Default")})` : displayName,
});

export function PrinterSelect({ list, disabled }: { list: ReturnType<typeof usePrinters>; disabled: boolean }) {
  // An empty list counts as an error only once loading has ended, since `printers` is also empty
  // before the first answer.
  const { printers, chosen, choose, refresh, loading } = list;
  return (
    <Group gap={4} wrap="nowrap" align="flex-start">
      <Select
        flex={1}
        searchable
        allowDeselect={false}
        label={translate("Printer")}
        placeholder={translate("Select printer")}
        nothingFoundMessage={translate("No printers found")}
        error={!loading && printers.length === 0 && translate("No system printers found")}
        data={printers.map(optionOf)}
        value={chosen?.name ?? null}
        onChange={choose}
        disabled={disabled || loading}
        leftSection={loading ? <Loader size={14} /> : chosen && <PrinterOnlineDot printer={chosen} />}
        renderOption={({ option }) => (
          <>
            <PrinterOnlineDot printer={printers.find(({ name }) => name === option.value)} />
            <Text span flex={1} truncate>
              {option.label}
            </Text>
          </>
        )}
      />
      <Box mt={24}>
        <IconButton label="Refresh printers" icon={IconRefresh} disabled={disabled || loading} onClick={refresh} />
      </Box>
    </Group>
  );
}
