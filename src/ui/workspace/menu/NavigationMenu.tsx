/*
 * Draws the sidebar in a wide and a narrow form, chosen by one flag in the shared store. From top
 * to bottom it holds the logo, the quick-add button, the menu groups and a foot with the version.
 * The groups arrive already filtered by what the user may open, so nothing is checked again here.
 * The narrow form leaves out the quick-add button, the business switch and the version text.
 */
import { Center, Group, Image, Stack, Text } from "@mantine/core";
import { edition } from "#ui/core/branding/edition.ts";
import { useVersion } from "#ui/core/branding/useVersion.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { BusinessSwitchToggle } from "#ui/signin/index.ts";
import { useMenuGroups } from "./menuGroups.ts";
import classes from "./NavigationMenu.module.css";
import { QuickAddMenu } from "./QuickAddMenu.tsx";
import { CollapsedSidebarGroup, SidebarGroup } from "./SidebarGroup.tsx";

function BusinessLogoHeader({ isCollapsed }: { isCollapsed: boolean }) {
  const { logo, business_name } = useSettings();
  // Used only when the business has no logo of its own; that one wins in both forms. The height
  // limits go with it: 54 for a business logo, 30 for the edition's.
  const editionLogo = isCollapsed ? edition.logo : edition.appLogo;
  return (
    <Center h={logo && !isCollapsed ? 70 : 56} px="xs" flex="none">
      <Image
        src={logo || editionLogo}
        alt={business_name ?? ""}
        fit="contain"
        w="auto"
        maw="min(150px, 100%)"
        mah={logo ? 54 : 30}
      />
    </Center>
  );
}

export function NavigationMenu() {
  // True means the narrow bar of 60 pixels, false the wide one of 230.
  const isCollapsed = useAppSelector((state) => state.sharedSlice.isToggleShow);
  const groups = useMenuGroups();
  const version = useVersion();
  // The two forms are different components, so switching mounts every group anew. Groups unfolded
  // by hand are forgotten, and the open screen alone decides which one is unfolded again.
  const GroupLinks = isCollapsed ? CollapsedSidebarGroup : SidebarGroup;
  return (
    <Stack component="aside" className={classes.sidebar} w={isCollapsed ? 60 : 230} gap={0}>
      <BusinessLogoHeader isCollapsed={isCollapsed} />
      {!isCollapsed && <QuickAddMenu />}
      <Stack component="nav" className={classes.groups} gap={2}>
        {groups.map((group) => (
          <GroupLinks key={group.key} group={group} />
        ))}
      </Stack>
      <Stack className={classes.foot} gap="xs">
        {!isCollapsed && <BusinessSwitchToggle />}
        <Group justify="center" gap="xs">
          <Image src={edition.logo} alt={translate("Logo")} w={16} />
          {!isCollapsed && (
            <Text size="xs" c="dimmed">
              {edition.title} V - {version}
            </Text>
          )}
        </Group>
      </Stack>
    </Stack>
  );
}
