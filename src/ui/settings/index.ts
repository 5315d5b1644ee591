export { SettingsPage, SettingsSection } from "./frame/SettingsPage.tsx";
export { SettingToggleRow } from "./frame/SettingToggleRow.tsx";
