import { SideMenu } from "#ui/core/kit/page/SideMenu.tsx";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";

const entries = [
  { label: "Business Settings", to: "/setting/business" },
  { label: "Invoice Settings", to: "/setting/bank-account" },
  { label: "Invoice Themes", to: "/setting/invoice" },
  { label: "Language and Currency", to: "/setting/currency" },
  { label: "Units", to: "/setting/units" },
  { label: "Tax", to: "/setting/tax" },
  { label: "Enquiry Settings", to: "/setting/enquiry-url" },
  { label: "Notification Settings", to: "/setting/notification-settings" },
  { label: "Sample Data", to: "/setting/sample-data" },
  { label: "Membership Settings", to: "/setting/membership-card" },
  { label: "Holiday", to: "/setting/holiday" },
  { label: "Attendance Settings", to: "/setting/attendance-settings", forStaffing: true },
  { label: "Reward Settings", to: "/setting/reward-settings" },
  { label: "Report Issue", to: "/setting/report-issue" },
];

export function SettingsMenu() {
  const isOnline = useOnlineStatus();
  const offersStaffing = useAppSelector(selectMayAccess)({ right: "subscription" }) && isOnline;
  return <SideMenu label="Settings" entries={entries.filter(({ forStaffing }) => offersStaffing || !forStaffing)} />;
}
