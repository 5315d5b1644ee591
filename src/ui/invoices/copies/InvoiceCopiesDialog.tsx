/*
 * Settles which copies of an invoice to produce, and asks the user only when the settings say so.
 * `chooseInvoiceCopies` reads the preferences and either answers at once or opens the dialog,
 * which starts from them. Each switch changes the dialog's own state, and Continue closes it with
 * the labels that follow from that state.
 */
import { Button, Group, Stack, Switch, Text } from "@mantine/core";
import { useState } from "react";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { translate } from "#ui/i18n/index.ts";
import {
  copyLabelsFromPreferences,
  invoiceCopies,
  type PrintPreferences,
  readPrintPreferences,
} from "./printPreferences.ts";

interface PrintCopyToggleProps {
  title: string;
  subtext: string;
  checked: boolean;
  onChange(checked: boolean): void;
}

function PrintCopyToggle({ title, subtext, checked, onChange }: PrintCopyToggleProps) {
  return (
    <Group justify="space-between" wrap="nowrap">
      <div>
        <Text fz={14} fw={600}>
          {translate(title)}
        </Text>
        <Text fz={12} c="dimmed">
          {translate(subtext)}
        </Text>
      </div>
      <Switch
        aria-label={translate(title)}
        checked={checked}
        onChange={(event) => onChange(event.currentTarget.checked)}
      />
    </Group>
  );
}

/**
 * Closing without an argument means the user backed out; Continue passes the chosen labels. The
 * switches change only this state, and nothing here writes them back to the settings.
 */
function InvoiceCopiesDialog({ initial, close }: { initial: PrintPreferences; close(copyLabels?: string[]): void }) {
  const [preferences, setPreferences] = useState(initial);
  // Worked out anew on each draw, so that Continue is disabled as soon as the last switch goes
  // off. `print_preferences_enable` must be on in `initial`, or the switches would have no effect
  // on the labels.
  const copyLabels = copyLabelsFromPreferences(preferences);
  return (
    <Dialog title="Invoice Copies" onClose={() => close()}>
      <Stack>
        {invoiceCopies.map(({ key, title, subtext }) => (
          <PrintCopyToggle
            key={key}
            title={title}
            subtext={subtext}
            checked={preferences[key]}
            onChange={(checked) => setPreferences({ ...preferences, [key]: checked })}
          />
        ))}
        <Button ml="auto" data-autofocus disabled={copyLabels.length === 0} onClick={() => close(copyLabels)}>
          {translate("Continue")}
        </Button>
      </Stack>
    </Dialog>
  );
}

/** The copies to download or print, asking when the settings say so. Nothing when the user closes the dialog. */
export async function chooseInvoiceCopies(settings: BusinessSettings): Promise<string[] | undefined> {
  const preferences = readPrintPreferences(settings);
  // With the preferences off there is nothing to ask, and this gives the original copy alone.
  if (!preferences.print_preferences_enable) return copyLabelsFromPreferences(preferences);
  return openDialog<string[]>((close) => <InvoiceCopiesDialog initial={preferences} close={close} />);
}
