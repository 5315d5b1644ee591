import { NavLink, Stack } from "@mantine/core";
import { Link, useLocation } from "react-router";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";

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
  const { pathname } = useLocation();
  const mayOpen = useMayOpen();
  const isOnline = useOnlineStatus();
  const offersStaffing = useAppSelector(selectMayAccess)({ right: "subscription" }) && isOnline;
  return (
    <Stack
      component="nav"
      aria-label={translate("Settings")}
      gap={2}
      p="xs"
      w={190}
      flex="none"
      style={{ overflowY: "auto" }}
    >
      {entries
        .filter(({ to, forStaffing }) => mayOpen(to) && (offersStaffing || !forStaffing))
        .map(({ label, to }) => (
          <NavLink
            key={to}
            component={Link}
            to={to}
            label={translate(label)}
            aria-current={to === pathname ? "page" : undefined}
            py={6}
            fw={500}
            bdrs="sm"
            flex="none"
          />
        ))}
    </Stack>
  );
}
