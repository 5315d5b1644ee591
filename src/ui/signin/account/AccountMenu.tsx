/*
 * Fills the account menu: the list of businesses to switch between, the user's name, links to the
 * user's own pages, and the logout. What is shown depends on the store, on what the user may open
 * and on whether the server can be reached. Switching first settles unsaved work, then changes the
 * business, and goes to the home page only if that succeeded. Logging out is handed to
 * `askToLogOut`, which makes its own checks.
 */
import { ActionIcon, Avatar, CloseButton, Group, Menu, ScrollArea, Text, TextInput, Tooltip } from "@mantine/core";
import {
  IconBell,
  IconBuildingStore,
  IconCalendarCheck,
  IconCheck,
  IconLogout,
  IconSearch,
  IconUserCog,
} from "@tabler/icons-react";
import { useState } from "react";
import { Link, useNavigate } from "react-router";
import { serverAwayMessage } from "#shared/errors.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { edition } from "#ui/core/branding/edition.ts";
import { confirmDiscard } from "#ui/core/kit/dialogs/confirm.tsx";
import { isHeld, windowGuards } from "#ui/core/routing/unsavedWork.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import type { TenantEntry } from "#ui/core/session/authSlice.ts";
import { selectBusinesses, selectIsOwner, selectTenantId } from "#ui/core/session/selectors.ts";
import { useBusinessName } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { UnreadBadge } from "#ui/notifications/index.ts";
import { paths } from "../paths.ts";
import { switchBusiness } from "../session/switchBusiness.ts";
import { askToLogOut } from "./LogoutConfirmDialog.tsx";

/**
 * Used for both the permission check and the link, so that the two cannot drift apart. The same
 * holds for the path below.
 */
const NOTIFICATIONS_PATH = "/shared/my-notifications";
const ATTENDANCE_PATH = "/shared/Myattendance/";

/**
 * The dots come on top of the length: at 18, a name of 18 characters stays whole, while one of 19
 * becomes its first 18 and three dots.
 */
export const shortened = (name: string, length: number) =>
  name.length > length ? `${name.slice(0, length)}...` : name;

function BusinessList() {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  // Includes the current business, so the count in the heading is one more than the entries to
  // switch to: with three businesses it says 3 above two entries.
  const businesses = useAppSelector(selectBusinesses);
  const tenantId = useAppSelector(selectTenantId);
  // The current business is shown under this name from the settings, the others under
  // `business_name` from the session's list.
  const currentName = useBusinessName();
  /** Null outside the search mode. */
  const [search, setSearch] = useState<string | null>(null);
  // Undefined when no entry belongs to the tenant. Then the marked row is left out and the list
  // below excludes nothing.
  const current = businesses.find(({ pivot }) => pivot.tenant_id === tenantId);
  // Name and search text both pass through `matchKey`, so that they are compared in the same form.
  // The current business is never among the results, as it has its own row beneath them.
  const others = businesses.filter(
    (business) => business !== current && matchKey(business.business_name).includes(matchKey(search)),
  );

  // Asks only when a window guard is held, and a refusal leaves everything as it is.
  async function switchTo(business: TenantEntry) {
    // The screens' own questions may clear up too, and so lose the draft that a counter offers on the return.
    if (isHeld(windowGuards) && !(await confirmDiscard())) return;
    // The order matters: the home page is opened only after the switch, and a falsy result keeps
    // the user on the present screen.
    if (await dispatch(switchBusiness(business))) await navigate(edition.homePath);
  }

  return (
    <>
      {search === null ? (
        <Group justify="space-between" h={32}>
          <Menu.Label>
            {translate("Switch Business")} ({businesses.length})
          </Menu.Label>
          <ActionIcon aria-label={translate("Search")} onClick={() => setSearch("")}>
            <IconSearch size={15} />
          </ActionIcon>
        </Group>
      ) : (
        <TextInput
          autoFocus
          aria-label={translate("Search business...")}
          placeholder={translate("Search business...")}
          value={search}
          onChange={(event) => setSearch(event.currentTarget.value)}
          rightSection={<CloseButton size="sm" aria-label={translate("Close")} onClick={() => setSearch(null)} />}
        />
      )}
      <ScrollArea.Autosize mah={250}>
        {others.map((business) => (
          <Menu.Item
            key={business.business_id}
            title={business.business_name}
            leftSection={<IconBuildingStore size={16} />}
            onClick={() => switchTo(business)}
          >
            {shortened(business.business_name, 18)}
          </Menu.Item>
        ))}
      </ScrollArea.Autosize>
      {current && (
        <Group gap="xs" px="sm" py={6} bdrs={6} bg="brand.0" c="brand" fw={600} aria-current>
          <IconCheck size={16} /> {shortened(currentName, 18)}
        </Group>
      )}
    </>
  );
}

export function AccountMenu() {
  // Without a user the name is empty, and `charAt(0)` then gives an empty text for the avatar
  // instead of failing.
  const name = useAppSelector((state) => state.auth.user?.name ?? "");
  // An owner gets no attendance link, even where `mayOpen` would allow the path.
  const isOwner = useAppSelector(selectIsOwner);
  // Affects only the tooltip and the cursor of the logout entry. The entry still takes clicks when
  // offline, and `askToLogOut` then answers with the same message as the tooltip.
  const isOnline = useOnlineStatus();
  const mayOpen = useMayOpen();
  return (
    <>
      <BusinessList />
      <Menu.Divider />
      <Group gap="xs" px="xs" py={4} wrap="nowrap">
        <Avatar size={26} color="brand" variant="filled">
          {name.charAt(0).toUpperCase()}
        </Avatar>
        <Text fw={600} truncate>
          {name}
        </Text>
      </Group>
      {mayOpen(NOTIFICATIONS_PATH) && (
        <Menu.Item
          component={Link}
          to={NOTIFICATIONS_PATH}
          leftSection={<IconBell size={16} />}
          rightSection={<UnreadBadge />}
        >
          {translate("My Notifications")}
        </Menu.Item>
      )}
      {!isOwner && mayOpen(ATTENDANCE_PATH) && (
        <Menu.Item component={Link} to={ATTENDANCE_PATH} leftSection={<IconCalendarCheck size={16} />}>
          {translate("My Attendance")}
        </Menu.Item>
      )}
      <Menu.Item component={Link} to={paths.manageAccount} leftSection={<IconUserCog size={16} />}>
        {translate("Manage Account")}
      </Menu.Item>
      <Tooltip
        label={translate(serverAwayMessage)}
        position="right"
        disabled={isOnline}
        events={{ hover: true, focus: true, touch: false }}
      >
        <Menu.Item
          color="red"
          leftSection={<IconLogout size={16} />}
          style={{ cursor: isOnline ? undefined : "not-allowed" }}
          onClick={askToLogOut}
        >
          {translate("Logout")}
        </Menu.Item>
      </Tooltip>
    </>
  );
}
