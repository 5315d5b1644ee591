import { Group } from "@mantine/core";
import type { ReactNode } from "react";
import { ExportButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { PeriodFilter } from "#ui/core/kit/period/PeriodFilter.tsx";
import type { ChosenPeriod, Period } from "#ui/core/kit/period/usePeriod.ts";
import type { Report } from "./report.ts";
import { PeriodOnTabs, useChoice } from "./useChoice.tsx";
import { useSheet } from "./useSheet.tsx";

interface ReportFrameProps {
  title: string;
  /** Without one there is no action bar, and the actions stand in the title bar. */
  period?: Period<string>;
  periodOnTabs?: ChosenPeriod;
  controls: ReactNode;
  onReset(): void;
  actions: ReactNode;
  children: ReactNode;
}

/** The action bar above the report itself. */
export function ReportFrame(props: ReportFrameProps) {
  const { title, period, periodOnTabs, controls, onReset, actions, children } = props;
  return (
    <PeriodOnTabs value={periodOnTabs}>
      <Page title={title} actions={!period && actions}>
        {period && (
          <Group gap="sm" wrap="nowrap" align="flex-start">
            <Group gap="sm" flex={1}>
              <PeriodFilter period={period} />
              {controls}
            </Group>
            <ResetButton label="Reset" onClick={onReset} />
            {actions}
          </Group>
        )}
        {children}
      </Page>
    </PeriodOnTabs>
  );
}

/** Makes the screen of a report from its definition. */
export function reportScreen<Data, Row, Filters = unknown>(report: Report<Data, Row, Filters>) {
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each report, as its module loads
  function ReportScreen() {
    const { choice, period, periodOnTabs, controls, reset } = useChoice(report.filters, report.periods);
    const { content, isReady, saveCsv } = useSheet(report, choice);
    return (
      <ReportFrame
        title={report.title}
        period={report.isUndated ? undefined : period}
        periodOnTabs={periodOnTabs}
        controls={controls}
        onReset={reset}
        actions={<ExportButton disabled={!isReady} onClick={saveCsv} />}
      >
        {content}
      </ReportFrame>
    );
  }
  return Object.assign(ReportScreen, { report });
}
