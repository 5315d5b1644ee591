import { Group, NavLink, Paper, ScrollArea, Stack } from "@mantine/core";
import { IconPlus } from "@tabler/icons-react";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { Link, useLocation, useNavigate } from "react-router";
import type { MembershipPackage } from "#ui/catalogue/index.ts";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { SearchInput } from "#ui/core/kit/fields/SearchInput.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { itemsOf, packagePath } from "./itemKinds.ts";
import { openPackageDialog } from "./PackageDialog.tsx";
import { membershipCounts } from "./store.ts";

interface ListProps {
  packages: readonly MembershipPackage[];
  currentId: number | undefined;
}

function PackageListSidebar({ packages, currentId }: ListProps) {
  const navigate = useNavigate();
  const { pathname, state } = useLocation();
  const { data: counts } = useQuery(membershipCounts);
  const [search, setSearch] = useState("");
  const shown = packages.filter(({ name }) => name.toLowerCase().includes(search.trim().toLowerCase()));

  async function create() {
    const id = await openPackageDialog();
    if (id) await navigate(packagePath(id));
  }

  const isAskedToCreate = Boolean(state?.openCreatePackage);
  const createOnce = useEffectEvent(async () => {
    await navigate(pathname, { replace: true });
    await create();
  });
  useEffect(() => {
    if (isAskedToCreate) void createOnce();
  }, [isAskedToCreate]);

  const countsOf = (entry: MembershipPackage) =>
    [
      `${itemsOf(entry, "plan").length} ${translate("Plans ").trim()}`,
      `${itemsOf(entry, "addon").length} ${translate("Addons")}`,
      `${counts?.find(({ product_id }) => Number(product_id) === entry.id)?.count ?? 0} ${translate("Memberships")}`,
    ].join(" · ");

  return (
    <Paper withBorder component="nav" aria-label={translate("Packages")} w={270} flex="none">
      <Stack gap={0} h="100%">
        <Group gap="xs" p="xs" wrap="nowrap">
          <SearchInput flex={1} placeholder="Search by Name" value={search} onChange={setSearch} />
          <IconButton label="Create" icon={IconPlus} onClick={create} />
        </Group>
        <ScrollArea flex={1} scrollbars="y">
          {shown.map((entry) => (
            <NavLink
              key={entry.id}
              component={Link}
              to={packagePath(entry.id)}
              active={entry.id === currentId}
              label={entry.name}
              description={countsOf(entry)}
            />
          ))}
          {shown.length === 0 && <EmptyState message="Please create new package." />}
        </ScrollArea>
      </Stack>
    </Paper>
  );
}

/** The list of packages, beside what is shown of the current one. */
export function PackagesLayout({ children, ...list }: ListProps & { children: ReactNode }) {
  return (
    <Group align="stretch" wrap="nowrap" flex={1} mih={0}>
      <PackageListSidebar {...list} />
      <Stack gap="sm" flex={1} miw={0}>
        {children}
      </Stack>
    </Group>
  );
}
