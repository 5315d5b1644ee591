/*
 * Draws the button that holds the account menu, with a sign at its right that depends on the
 * unread count.
 */
import { Button, Group, Menu } from "@mantine/core";
import { IconBell, IconSelector } from "@tabler/icons-react";
import { useBusinessName } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { selectUnreadCount, UnreadBadge } from "#ui/notifications/index.ts";
import { AccountMenu, shortened } from "./AccountMenu.tsx";

/** The business's name at the foot of the sidebar. It opens the account menu. */
export function BusinessSwitchToggle() {
  // The button shows at most 23 characters of it before the dots; the whole name is in its title.
  const name = useBusinessName();
  // Unread notifications replace the usual switch sign with a bell and badge, so they are noticed
  // while the menu is closed.
  const hasUnread = useAppSelector(selectUnreadCount) > 0;
  const sign = hasUnread ? (
    <Group gap={2} wrap="nowrap" title={translate("Unread notifications")}>
      <IconBell size={16} /> <UnreadBadge />
    </Group>
  ) : (
    <IconSelector size={16} title={translate("Switch")} />
  );

  return (
    <Menu position="top-start" width={250}>
      <Menu.Target>
        <Button variant="default" h={38} px="sm" justify="space-between" title={name} rightSection={sign}>
          {shortened(name, 23)}
        </Button>
      </Menu.Target>
      <Menu.Dropdown mah="70vh" style={{ overflowY: "auto" }}>
        <AccountMenu />
      </Menu.Dropdown>
    </Menu>
  );
}
