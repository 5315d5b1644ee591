/*
 * Edits the language and the currency, showing defaults for what was never saved. After a save, a
 * window event makes the new language take effect.
 */
import { Select, SimpleGrid } from "@mantine/core";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage } from "../frame/SettingsPage.tsx";
import { useSettingsForm } from "../frame/useSettingsForm.ts";

const languages = [
  { value: "en", label: "English" },
  { value: "ta", label: "Tamil" },
  { value: "hi", label: "Hindi" },
];

export default function LanguageCurrencyPage() {
  const { form, page } = useSettingsForm({
    // `||` replaces a stored empty text as well as a missing value. If only the language is
    // stored, say as "ta", the next Save also sends "₹", even when the currency was left alone.
    seed: ({ language, currency }) => ({ language: language || "en", currency: currency || "₹" }),
    saveDefaultsOf: ["language", "currency"],
    success: "Language and Currency Updated Successfully",
  });

  // The form's save resolves with false when there was nothing to send, and then no event is
  // fired. It also reads the settings again before it resolves, so the event comes after that.
  async function save() {
    // The browser's own event, used as a signal of ours: `useLanguage` takes up the new language at once.
    if (await page.onSave()) window.dispatchEvent(new Event("languagechange"));
  }

  return (
    <SettingsPage title="Language and Currency" {...page} onSave={save}>
      <SimpleGrid cols={2} spacing="xl" maw={560}>
        <Select label={translate("Language")} data={translateOptions(languages)} {...form.getInputProps("language")} />
        <Select label={translate("Currency")} data={["₹", "$"]} {...form.getInputProps("currency")} />
      </SimpleGrid>
    </SettingsPage>
  );
}
