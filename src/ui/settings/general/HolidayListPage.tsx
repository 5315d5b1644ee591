/*
 * Shows the holiday list of the staff area inside the settings frame, without Save or Cancel.
 */
import { HolidayList } from "#ui/staff/index.ts";
import { SettingsPage } from "../frame/SettingsPage.tsx";

export default function HolidayListPage() {
  return (
    <SettingsPage title="Holiday">
      <HolidayList />
    </SettingsPage>
  );
}
