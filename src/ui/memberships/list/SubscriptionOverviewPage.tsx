import { useState } from "react";
import type { PeriodKey } from "#shared/time/periods.ts";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { ReportPeriodSelect } from "#ui/core/kit/period/PeriodFilter.tsx";

/** Nothing links here, and it reads nothing: the club's figures are on its dashboard. */
export default function SubscriptionOverviewPage() {
  const [period, setPeriod] = useState<PeriodKey>("current-year");
  return (
    <Page title="Overview" actions={<ReportPeriodSelect value={period} onChange={setPeriod} />}>
      {null}
    </Page>
  );
}
