/*
 * Lets the user choose which notifications the business owner receives. One table of options
 * supplies both the keys that seed the form and the rows on the page, so the two cannot drift
 * apart. A switch changes only the form, where flags are held as 0 or 1, and Save sends the ones
 * that differ.
 */
import { Box, Group, Paper, Text, ThemeIcon } from "@mantine/core";
import { IconId, IconPackage, IconShoppingCart, IconUserPlus } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage, SettingsSection } from "../frame/SettingsPage.tsx";
import { SettingToggleRow } from "../frame/SettingToggleRow.tsx";
import { numberFlag, numberFlagsOf } from "../frame/seeding.ts";
import { useSettingsForm } from "../frame/useSettingsForm.ts";

/**
 * `as const` keeps the keys as literal types, which `numberFlagsOf` and `form.values[key]` need;
 * as plain strings they would not compile.
 */
const ownerNotificationOptions = [
  { key: "is_order_notify", label: "Orders", description: "Receive new order notifications", icon: IconShoppingCart },
  {
    key: "is_membership_notify",
    label: "Memberships",
    description: "Receive new membership notifications",
    icon: IconId,
  },
  { key: "is_leads_notify", label: "Leads", description: "Receive new lead notifications", icon: IconUserPlus },
  { key: "is_low_stock_notify", label: "Low Stock", description: "Receive low stock alerts", icon: IconPackage },
] as const;

export default function NotificationSettingsPage() {
  const navigate = useNavigate();
  const isOnline = useOnlineStatus();
  // The load failure is shown only while online. Offline, the last known settings stay on show
  // without a message, and the switches below are disabled.
  const { form, page } = useSettingsForm({
    // Seeding turns each stored flag into a number, the same kind that the switches write. A flag
    // seeded as 1, switched off and on again, is back at 1 and does not count as a change.
    seed: (settings) =>
      numberFlagsOf(
        settings,
        ownerNotificationOptions.map(({ key }) => key),
      ),
    success: "Notification settings saved successfully.",
    failure: "Unable to save notification settings. Please try again.",
    loadFailure: "Unable to load notification settings. Please try again.",
    unchanged: "No changes to save.",
  });

  // `onCancel` stands after the spread, so it replaces the form's own, which would lead to the
  // start page. The Enabled text relies on numeric flags: 0 is falsy, while the text "0" would
  // read as Enabled.
  return (
    <SettingsPage title="Notification Settings" {...page} onCancel={() => navigate("/setting/business")}>
      <SettingsSection
        title="Owner Notifications"
        description="Choose which notifications the business owner receives."
      >
        {ownerNotificationOptions.map(({ key, label, description, icon: OptionIcon }) => (
          <Paper key={key} withBorder p="sm" maw={620}>
            <Group wrap="nowrap">
              <ThemeIcon variant="light" size={34}>
                <OptionIcon size={18} />
              </ThemeIcon>
              <Box flex={1}>
                <SettingToggleRow
                  label={label}
                  description={description}
                  disabled={!isOnline}
                  value={form.values[key]}
                  onChange={(isOn) => form.setFieldValue(key, numberFlag(isOn))}
                />
              </Box>
              <Text c="dimmed" miw={60}>
                {form.values[key] ? translate("Enabled") : translate("Disabled")}
              </Text>
            </Group>
          </Paper>
        ))}
      </SettingsSection>
    </SettingsPage>
  );
}
