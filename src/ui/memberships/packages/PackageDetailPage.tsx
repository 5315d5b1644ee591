/*
 * Shows the package whose id stands in the address beside the list of packages, with its name, its
 * buttons and one tab for each entry of itemKinds. Without an id, the page may move on to the
 * first package once the list has loaded; otherwise the pane asks for a choice. The packages come
 * from the membershipPackages query and the current one is looked up in them on each render, so
 * the pane follows whatever that query holds.
 */
import { Group, Title } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { useState } from "react";
import { Navigate, useLocation, useParams } from "react-router";
import { type MembershipPackage, membershipPackages } from "#ui/catalogue/index.ts";
import { DeleteButton, RefreshButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { DetailTabs } from "#ui/core/kit/page/tabs.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { isOnlineNow } from "#ui/core/server/online.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { ItemList } from "./ItemList.tsx";
import { itemKinds, packagePath } from "./itemKinds.ts";
import { openPackageDialog } from "./PackageDialog.tsx";
import { PackagesLayout } from "./PackagesLayout.tsx";
import { deletePackageProduct, membershipCounts } from "./store.ts";

function PackagePane({ current }: { current: MembershipPackage }) {
  const isStaff = useAppSelector(selectIsStaff);
  // The package id as key mounts a fresh ItemList for another package, so that no state of the
  // former list carries over.
  const tabs = itemKinds.map((kind) => ({
    key: kind.key,
    title: kind.titles.tab,
    component: <ItemList key={current.id} kind={kind} owner={current} />,
  }));
  return (
    <>
      <Group gap="sm" wrap="nowrap">
        <Title order={2} fz="lg" lineClamp={1} flex={1}>
          {current.name}
        </Title>
        <ToolButton label="Edit Package" icon={IconPencil} onClick={() => void openPackageDialog(current)} />
        {/* A package takes its items along, which staff may not delete. */}
        {!isStaff && (
          <DeleteButton
            label="Delete Package"
            action={() => deletePackageProduct(current.id)}
            message="Package deleted successfully"
            named
          />
        )}
      </Group>
      <DetailTabs tabs={tabs} activeKey={useLocation().state?.activeTab} />
    </>
  );
}

export default function PackageDetailPage() {
  const dispatch = useAppDispatch();
  const { id } = useParams();
  const { state } = useLocation();
  const query = useQuery(membershipPackages);
  // Settled once, on mounting. The sidebar clears openCreatePackage from the location state before
  // it opens its dialog, and a value worked out on each render could then turn true and lead away
  // to the first package.
  const [opensFirst] = useState(() => isOnlineNow() && !state?.openCreatePackage);
  // Without an id this compares with Number(undefined), which is NaN and equals no package id.
  const current = query.data?.find((entry) => entry.id === Number(id));
  const first = query.data?.[0];

  // The button gets the promise of the packages alone; the membership counts load alongside and
  // are not waited for.
  function refresh() {
    void dispatch(membershipCounts.fetch());
    return query.refresh();
  }

  // The redirect replaces the address without an id, as the back button would otherwise return
  // there. It hands the state on, so that a requested activeTab still reaches the tabs.
  return (
    <Page title="Manage Packages" beside={<RefreshButton onClick={refresh} />}>
      {!id && first && opensFirst && <Navigate to={packagePath(first.id)} state={state} replace />}
      <Loaded query={query}>
        {(packages) => (
          <PackagesLayout packages={packages} currentId={current?.id}>
            {current ? <PackagePane current={current} /> : <EmptyState message="pleaseSelectPackageFirst" />}
          </PackagesLayout>
        )}
      </Loaded>
    </Page>
  );
}
