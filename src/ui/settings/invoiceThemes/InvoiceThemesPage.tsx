/*
 * Lets the user pick an invoice theme and colour beside a preview. The stored settings are first
 * turned into a complete choice, which seeds the form. The picker hands a whole new choice to the
 * form's setter, and the preview is drawn from the stored settings overlaid with the form's
 * values, so it follows the form rather than what is saved. Theme and colour travel as a pair
 * throughout, because a colour key has meaning only within its theme's palette.
 */
import { Group, Radio, SimpleGrid, Stack, Text } from "@mantine/core";
import { useMemo } from "react";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  InvoicePreview,
  type InvoiceThemeId,
  invoiceThemeIds,
  palettes,
  previewSampleVoucher,
  toThemeId,
} from "#ui/invoices/index.ts";
import { SettingsPage } from "../frame/SettingsPage.tsx";
import { useSettingsForm } from "../frame/useSettingsForm.ts";
import classes from "./InvoiceThemesPage.module.css";
import { invoiceThemePreviews } from "./invoiceThemePreviews.ts";

interface ThemeChoice {
  invoice_theme: InvoiceThemeId;
  invoice_color: string | null;
}

/**
 * Builds a matching pair from a theme of unknown type. A theme without a palette gets a null
 * colour even if a key is passed, and an empty or missing key falls back to the palette's default.
 */
function themeChoice(theme: unknown, colorKey?: string | null): ThemeChoice {
  const invoice_theme = toThemeId(theme);
  const palette = palettes[invoice_theme];
  return { invoice_theme, invoice_color: palette ? colorKey || palette.defaultColorKey : null };
}

/**
 * A business with no stored theme starts on ADVANCED_GST.
 */
function storedChoice({ invoice_theme, invoice_color }: BusinessSettings): ThemeChoice {
  return themeChoice(invoice_theme || invoiceThemeIds.ADVANCED_GST, invoice_color);
}

/** `modern_indigo` is announced as "indigo". */
const colorName = (key: string) => key.split("_").slice(1).join(" ");

function ThemePicker({ choice, onChange }: { choice: ThemeChoice; onChange(choice: ThemeChoice): void }) {
  const palette = palettes[choice.invoice_theme];
  // Radio values are strings while theme ids are numbers, hence the conversions. Another theme is
  // passed on without a colour key, so it starts with its own default; the current theme is
  // ignored, or choosing it again would reset the colour.
  return (
    <Stack mih={0} style={{ overflowY: "auto" }}>
      <Radio.Group
        aria-label={translate("Invoice Themes")}
        value={String(choice.invoice_theme)}
        onChange={(theme) => Number(theme) !== choice.invoice_theme && onChange(themeChoice(theme))}
      >
        <SimpleGrid cols={3} spacing="xs">
          {invoiceThemePreviews.map(({ id, name, previewImage }) => (
            <Radio.Card key={id} value={String(id)} className={classes.card}>
              <Text fz="xs" fw={700}>
                {name}
              </Text>
              <img src={previewImage} alt="" />
            </Radio.Card>
          ))}
        </SimpleGrid>
      </Radio.Group>
      {palette && (
        <Radio.Group
          label={translate("Select Theme Color")}
          value={choice.invoice_color}
          onChange={(key) => onChange(themeChoice(choice.invoice_theme, key))}
        >
          <Group gap="xs" mt={6}>
            {Object.entries(palette.colors).map(([key, color]) => (
              <Radio.Card key={key} value={key} aria-label={colorName(key)} className={classes.swatch} bg={color} />
            ))}
          </Group>
        </Radio.Group>
      )}
    </Stack>
  );
}

/** The settings page on which the business picks the theme and the colour of its invoices. */
export default function InvoiceThemesPage() {
  const settings = useSettings();
  const { form, page } = useSettingsForm({
    seed: storedChoice,
    saveDefaultsOf: ["invoice_theme"],
    groups: [["invoice_theme", "invoice_color"]],
    success: "Settings Saved Successfully",
    failure: "Failed to save settings",
  });
  const { invoice_theme, invoice_color } = form.values;
  // Memoized so that the preview receives the same object until the settings or the choice change.
  const previewSettings = useMemo(
    () => ({ ...settings, invoice_theme, invoice_color }),
    [settings, invoice_theme, invoice_color],
  );

  return (
    <SettingsPage title="Invoice Themes" {...page}>
      <div className={classes.layout}>
        <InvoicePreview voucher={previewSampleVoucher} settings={previewSettings} />
        <ThemePicker choice={form.values} onChange={form.setValues} />
      </div>
    </SettingsPage>
  );
}
