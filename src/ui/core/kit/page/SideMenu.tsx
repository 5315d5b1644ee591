/*
 * Draws a column of links from a list of entries, in the order given. An entry passes two tests: a
 * path the user may not open drops it, while a reason in `blockedBy` keeps it in sight, greyed and
 * leading nowhere.
 */
import { NavLink, Stack, Tooltip } from "@mantine/core";
import { Link, useLocation } from "react-router";
import { translate } from "#ui/i18n/index.ts";
import { useMayOpen } from "../../routing/useMayOpen.ts";

interface SideMenuEntry {
  label: string;
  to: string;
  /** Why it cannot be opened just now. */
  blockedBy?: string;
}

function MenuLink({ label, to, blockedBy }: SideMenuEntry) {
  const { pathname } = useLocation();
  const look = { label: translate(label), py: 6, fw: 500, bdrs: "sm", flex: "none" };
  // Only the exact path counts as current: on "/a/5" an entry for "/a" stays unmarked.
  if (!blockedBy)
    return <NavLink component={Link} to={to} aria-current={to === pathname ? "page" : undefined} {...look} />;
  // A button marked `aria-disabled`, not `disabled`, still gets the pointer, which the tooltip
  // needs to show the reason.
  return (
    <Tooltip label={blockedBy} position="right">
      <NavLink component="button" aria-disabled opacity={0.4} style={{ cursor: "not-allowed" }} {...look} />
    </Tooltip>
  );
}

/** A column of links to sibling pages. A page that the user may not open is left out. */
export function SideMenu({ label, entries }: { label: string; entries: SideMenuEntry[] }) {
  const mayOpen = useMayOpen();
  return (
    <Stack
      component="nav"
      aria-label={translate(label)}
      gap={2}
      p="xs"
      w={190}
      flex="none"
      style={{ overflowY: "auto" }}
    >
      {entries
        .filter(({ to }) => mayOpen(to))
        .map((entry) => (
          <MenuLink key={entry.to} {...entry} />
        ))}
    </Stack>
  );
}
