/*
 * Lays out a dashboard page with a refresh button beside the title, the blocks in a flexible
 * column and, on wide screens, the latest transactions next to them. The frame owns the period and
 * hands it to its children as a function argument, so the blocks and the refresh button work on
 * the same period object.
 */
import { Group, Stack } from "@mantine/core";
import { useMediaQuery } from "@mantine/hooks";
import type { ReactNode } from "react";
import { RefreshButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { type Period, usePeriod } from "#ui/core/kit/period/usePeriod.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import { LatestTransactionsPanel } from "./sales/LatestTransactionsPanel.tsx";
import { useReadAhead } from "./useReadAhead.ts";

interface DashboardFrameProps {
  withoutTransactions?: boolean;
  children(period: Period): ReactNode;
}

/** The page around either edition's dashboard. */
export function DashboardFrame({ withoutTransactions, children }: DashboardFrameProps) {
  // At 1600px the panel is not mounted at all, rather than hidden; the first whole-pixel width
  // that shows it is 1601.
  const isWide = useMediaQuery("(min-width: 1601px)");
  const dispatch = useAppDispatch();
  const period = usePeriod();
  useReadAhead();

  // Both changes reach the blocks in one drawing, so each reads once, and for the period that it then shows.
  function refresh() {
    period.reset();
    dispatch(recordsChanged(["voucher", "subscription"]));
  }

  return (
    <Page title="Dashboard" beside={<RefreshButton onClick={refresh} />}>
      <Group flex={1} mih={0} gap="sm" align="stretch" wrap="nowrap">
        <Stack flex={1} miw={0} gap="sm">
          {children(period)}
        </Stack>
        {isWide && !withoutTransactions && <LatestTransactionsPanel />}
      </Group>
    </Page>
  );
}
