/*
 * Picks the blocks by role inside the shared frame: staff get count cards, which take no period,
 * and everyone else gets the sales dashboard for the period that the frame passes in.
 */
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { DashboardFrame } from "./DashboardFrame.tsx";
import { OverviewCountCards } from "./sales/OverviewCountCards.tsx";
import { SalesDashboard } from "./sales/SalesDashboard.tsx";

export default function DashboardPage() {
  const isStaff = useAppSelector(selectIsStaff);
  return (
    <DashboardFrame>
      {(period) => (isStaff ? <OverviewCountCards /> : <SalesDashboard period={period} />)}
    </DashboardFrame>
  );
}
