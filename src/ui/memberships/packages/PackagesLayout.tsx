/*
 * Lays out the list of packages at the left and the caller's content at the right. Each row shows
 * the name of a package and a line of counts, and leads to its address. New packages start here
 * too, either from the list's own button or because another page navigated here with
 * openCreatePackage in the location state; both ways end in the same create function.
 */
import { Group, Stack } from "@mantine/core";
import { type ReactNode, useEffect, useEffectEvent } from "react";
import { useLocation, useNavigate } from "react-router";
import type { MembershipPackage } from "#ui/catalogue/index.ts";
import { SideList, type SideListKind } from "#ui/core/kit/page/SideList.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { itemsOf, packagePath } from "./itemKinds.ts";
import { openPackageDialog } from "./PackageDialog.tsx";
import { membershipCounts } from "./store.ts";

interface ListProps {
  packages: readonly MembershipPackage[];
  currentId: number | undefined;
}

const listed: SideListKind<MembershipPackage> = { nameOf: ({ name }) => name, pathOf: ({ id }) => packagePath(id) };

function PackageListSidebar({ packages, currentId }: ListProps) {
  const navigate = useNavigate();
  const { pathname, state } = useLocation();
  // Until the counts arrive, or when a package has no row among them, its line shows 0
  // memberships.
  const { data: counts } = useQuery(membershipCounts);

  // A cancelled dialog resolves without an id, and the address then stays as it is.
  async function create() {
    const id = await openPackageDialog();
    if (id) await navigate(packagePath(id));
  }

  const isAskedToCreate = Boolean(state?.openCreatePackage);
  // An effect event sees the pathname and navigate of the latest render, without making them
  // dependencies that would run the effect again.
  const createOnce = useEffectEvent(async () => {
    // Replacing the entry with one that has no state comes first. History state outlives a reload,
    // which would otherwise open the dialog again.
    await navigate(pathname, { replace: true });
    await create();
  });
  // Clearing the state turns the flag false, and the run which that causes does nothing. A later
  // request turns it true and opens the dialog anew.
  useEffect(() => {
    if (isAskedToCreate) void createOnce();
  }, [isAskedToCreate]);

  // A count stays on the line of its noun.
  const countsOf = (entry: MembershipPackage) =>
    [
      `${itemsOf(entry, "plan").length}\u00a0${translate("Plans ").trim()}`,
      `${itemsOf(entry, "addon").length}\u00a0${translate("Addons")}`,
      `${counts?.find(({ product_id }) => Number(product_id) === entry.id)?.count ?? 0}\u00a0${translate("Memberships")}`,
    ].join(" · ");

  return (
    <SideList
      label="Packages"
      kind={listed}
      rows={packages}
      currentId={currentId}
      describe={countsOf}
      empty="Please create new package."
      onCreate={create}
    />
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
