import { NavLink, Stack } from "@mantine/core";
import { Link, useLocation } from "react-router";
import { translate } from "#ui/i18n/index.ts";
import { useMayOpen } from "../../routing/useMayOpen.ts";

/** A column of links to sibling pages. A page that the user may not open is left out. */
export function SideMenu({ label, entries }: { label: string; entries: { label: string; to: string }[] }) {
  const { pathname } = useLocation();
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
          <NavLink
            key={entry.to}
            component={Link}
            to={entry.to}
            label={translate(entry.label)}
            aria-current={entry.to === pathname ? "page" : undefined}
            py={6}
            fw={500}
            bdrs="sm"
            flex="none"
          />
        ))}
    </Stack>
  );
}
