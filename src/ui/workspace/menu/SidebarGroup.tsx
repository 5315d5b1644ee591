/*
 * Draws one menu group for either form of the sidebar. Both forms share a hook that compares the
 * group's entries with the current path: a strict match marks the entry as the current page, a
 * looser one tells whether the group holds the open screen. The wide form unfolds by that answer
 * and scrolls the current entry into view; the narrow form colours its icon by it.
 */
import { ActionIcon, Menu, NavLink, Tooltip } from "@mantine/core";
import { type TransitionEvent, useEffect, useState } from "react";
import { Link, matchPath, useLocation } from "react-router";
import { keepInView } from "#ui/core/kit/keepInView.ts";
import { onlyNames } from "#ui/core/kit/tips.ts";
import type { MenuEntry } from "#ui/core/routing/feature.ts";
import { translate } from "#ui/i18n/index.ts";
import type { MenuGroup } from "./menuGroups.ts";
import classes from "./NavigationMenu.module.css";

function useEntryLinks({ entries }: MenuGroup) {
  const { pathname } = useLocation();
  // `matchPath` compares the whole path, so a subpage counts only if `covers` lists a pattern for
  // it. With `to` "/a" and `covers` ["/a/:id"], both "/a" and "/a/5" are open, but "/a/5/edit" is
  // not.
  const isOpen = (entry: MenuEntry) => [entry.to, ...(entry.covers ?? [])].some((path) => matchPath(path, pathname));
  const linkTo = (entry: MenuEntry) => ({
    component: Link,
    to: entry.to,
    "aria-current": isOpen(entry) ? ("page" as const) : undefined,
  });
  // The prefix test is deliberately wider than `isOpen`. On "/a/5/edit" an entry for "/a" is not
  // marked as current, yet its group still counts as holding the screen and stays unfolded.
  return { isOpen, linkTo, holdsScreen: entries.some((entry) => isOpen(entry) || pathname.startsWith(entry.to)) };
}

export function SidebarGroup({ group }: { group: MenuGroup }) {
  const { isOpen, linkTo, holdsScreen } = useEntryLinks(group);
  // The group of the open screen unfolds by itself and folds again when the screen is left.
  const [opened, setOpened] = useState(holdsScreen);
  // Runs only when the answer changes. Moving between two screens of the same group, or between
  // two outside it, leaves a group as the user last folded it.
  useEffect(() => setOpened(holdsScreen), [holdsScreen]);
  const icon = <group.icon size={18} stroke={1.7} />;
  // `keepInView` serves as a callback ref: React calls it when an entry becomes the open one in an
  // unfolded group. Being the same function on each render, it is not called again by every
  // redraw.
  const links = group.entries.map((entry) => (
    <NavLink
      key={entry.to}
      {...linkTo(entry)}
      ref={opened && isOpen(entry) ? keepInView : undefined}
      className={classes.link}
      label={translate(entry.label)}
      leftSection={group.label ? undefined : icon}
    />
  ));
  // The bare links are returned for a group that stands alone; they carry the group's icon
  // themselves, and there is nothing to fold.
  if (!group.label) return links;

  // The menu is taller than a small window, and an entry has its place only once its group has unfolded.
  function showOpenEntry({ currentTarget, propertyName }: TransitionEvent) {
    // Transitions of elements inside bubble up to this handler too, so only the change of height
    // counts, and only when unfolding.
    if (opened && propertyName === "height") keepInView(currentTarget.querySelector("[aria-current]"));
  }

  return (
    <div onTransitionEnd={showOpenEntry}>
      <NavLink
        component="button"
        className={classes.link}
        label={translate(group.label)}
        leftSection={icon}
        opened={opened}
        onChange={setOpened}
        childrenOffset={28}
      >
        {links}
      </NavLink>
    </div>
  );
}

/** In the collapsed sidebar a group is an icon that opens its entries beside the bar. */
export function CollapsedSidebarGroup({ group }: { group: MenuGroup }) {
  const { linkTo, holdsScreen } = useEntryLinks(group);
  // The type allows an empty list, though `useMenuGroups` leaves such groups out; hence the checks
  // on `first`.
  const [first] = group.entries;
  const label = translate(group.label ?? first?.label ?? "");
  const button = {
    size: 38,
    mx: "auto",
    "aria-label": label,
    ...(holdsScreen && { variant: "light", color: "brand" }),
    children: <group.icon size={20} stroke={1.7} />,
  };

  // Only a group without a label becomes a direct link. A labelled group opens a menu even if the
  // user may open just one of its entries, so the group's name remains visible.
  if (!group.label && first) {
    return (
      <Tooltip {...onlyNames} label={label} position="right">
        <ActionIcon {...linkTo(first)} {...button} />
      </Tooltip>
    );
  }
  return (
    <Menu position="right-start">
      <Menu.Target>
        <ActionIcon {...button} />
      </Menu.Target>
      <Menu.Dropdown miw={180}>
        <Menu.Label>{label}</Menu.Label>
        {group.entries.map((entry) => (
          <Menu.Item key={entry.to} {...linkTo(entry)}>
            {translate(entry.label)}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}
