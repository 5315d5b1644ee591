export { CustomAttributeFields } from "./attributes/CustomAttributeFields.tsx";
export { useAttributeDefinitions } from "./attributes/store.ts";
export { SettingsPage, SettingsSection } from "./frame/SettingsPage.tsx";
export { SettingToggleRow } from "./frame/SettingToggleRow.tsx";
export { useSettingsForm } from "./frame/useSettingsForm.ts";
