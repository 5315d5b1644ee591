import { Group, Stack } from "@mantine/core";
import { useMediaQuery } from "@mantine/hooks";
import { IconRefresh } from "@tabler/icons-react";
import { IconButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { usePeriod } from "#ui/core/kit/period/usePeriod.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import { LatestTransactionsPanel } from "./sales/LatestTransactionsPanel.tsx";
import { OverviewCountCards } from "./sales/OverviewCountCards.tsx";
import { SalesDashboard } from "./sales/SalesDashboard.tsx";

export default function DashboardPage() {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);
  const isWide = useMediaQuery("(min-width: 1601px)");
  const period = usePeriod();

  // Both changes reach the blocks in one drawing, so each reads once, and for the period that it then shows.
  function refresh() {
    period.reset();
    dispatch(recordsChanged(["voucher"]));
  }

  return (
    <Page title="Dashboard" beside={<IconButton label="Refresh" icon={IconRefresh} onClick={refresh} />}>
      <Group flex={1} mih={0} gap="sm" align="stretch" wrap="nowrap">
        <Stack flex={1} miw={0} gap="sm">
          {isStaff ? <OverviewCountCards /> : <SalesDashboard period={period} />}
        </Stack>
        {isWide && <LatestTransactionsPanel />}
      </Group>
    </Page>
  );
}
