/*
 * Shows the outcome of checking an import file as a card with counts, warnings and the buttons
 * that go on or cancel. `ResultsCard` draws everything from its `result` prop and computes no
 * validity itself; its one piece of state says whether the error list is open. `ErrorList` is
 * mounted only while that list is open and something is invalid, and can save the same errors as a
 * CSV file.
 */
import { Alert, Anchor, Badge, Button, Group, Paper, Stack, Text, Title } from "@mantine/core";
import { IconCircleCheck, IconCircleX, IconDownload, IconFileImport, IconList } from "@tabler/icons-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { toCsv } from "#shared/files/csv.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import type { ImportErrorRow } from "#shared/imports/rows.ts";
import { formatAmount } from "#shared/values/money.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { downloadCsvFile } from "#ui/core/kit/download.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import type { Column } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { translate } from "#ui/i18n/index.ts";
import type { CheckResult } from "./checks.ts";
import { panels } from "./panels.ts";

/**
 * Defined once outside the components, so `useTable` gets the same array on each render. `Field`
 * is shown as it comes, while `Message` goes through `translate`.
 */
const errorColumns: Column<ImportErrorRow>[] = [
  {
    header: "Row",
    width: 110,
    // The minimum width keeps the badge from being squeezed narrower than its text, so a long line
    // number stays readable.
    cell: ({ Line }) => <Badge color="red" miw="max-content">{`${translate("Row")} ${Line}`}</Badge>,
  },
  { header: "Field", width: 180, cell: (error) => error.Field },
  { header: "Message", cell: (error) => translate(error.Message) },
];

function ErrorList({ kind, errors }: { kind: ImportKind; errors: ImportErrorRow[] }) {
  const table = useTable(errors, errorColumns);
  function download() {
    // The cells follow the order of the heading row below, so the two must change together.
    // Messages are saved untranslated, unlike in the table.
    const rows = errors.map(({ Line, Field, Message }) => [Line, Field, Message]);
    // The milliseconds set repeated downloads apart: vouchers give `sales_import_errors_` followed
    // by the time and `.csv`.
    downloadCsvFile(toCsv([["Row", "Field", "Message"], ...rows]), `${panels[kind].errorFileName}${Date.now()}.csv`);
  }
  return (
    <>
      <Group justify="space-between">
        <Text fw={600}>{translate("Error Details:")}</Text>
        <ToolButton label="Download Errors" icon={IconDownload} onClick={download} />
      </Group>
      <DataTable label="Errors" table={table} empty="No errors to display." />
    </>
  );
}

interface ResultsCardProps {
  kind: ImportKind;
  fileName?: string;
  result: CheckResult;
  /**
   * Typed `unknown` so that an async handler fits; the card itself ignores what comes back.
   */
  onProceed(): unknown;
  onCancel(): void;
  /** Stands above the buttons. */
  children: ReactNode;
}

export function ResultsCard({ kind, fileName, result, onProceed, onCancel, children }: ResultsCardProps) {
  // Stays as it is when a new `result` arrives in a mounted card, so the list below also asks for
  // a count above zero.
  const [isListOpen, setIsListOpen] = useState(false);
  // The effect scrolls to this element after the first render and after each toggle. `nearest`
  // moves nothing if the card is already in view, and the scroll margin leaves 16 pixels around
  // it.
  const card = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the card grows with its list
  useEffect(() => void card.current?.scrollIntoView({ block: "nearest" }), [isListOpen]);

  // Counts items, not errors: a row with three errors adds one here.
  const invalid = (
    <Group gap="xs" align="baseline">
      {formatAmount(result.invalidCount)}
      {result.invalidCount > 0 && (
        <Anchor component="button" size="sm" onClick={() => setIsListOpen(!isListOpen)}>
          {translate(isListOpen ? "Hide" : "View")}
        </Anchor>
      )}
    </Group>
  );
  // The button obeys `mayProceed`, not the counts, since a file with spoiled vouchers may still
  // go. Warnings are keyed by their message, so two in one result must not share it.
  return (
    <Paper withBorder p="md" ref={card} style={{ scrollMargin: 16 }}>
      <Stack gap="sm">
        <Group gap="sm" align="baseline">
          <Title order={3} size="h4">
            {translate("Validation Results")}
          </Title>
          <Text c="dimmed">{fileName}</Text>
        </Group>
        <SummaryStrip>
          <MetricCard label="Total Items" icon={IconList} value={formatAmount(result.total)} />
          <MetricCard
            label="Valid Items"
            icon={IconCircleCheck}
            color="green"
            value={formatAmount(result.validCount)}
          />
          <MetricCard label="Invalid Items" icon={IconCircleX} color="red" value={invalid} />
        </SummaryStrip>
        {isListOpen && result.invalidCount > 0 && <ErrorList kind={kind} errors={result.errors} />}
        {result.warnings?.map(({ message, count }) => (
          <Alert key={message} color="orange">
            {translate(message)} <b>{formatAmount(count)}</b>
          </Alert>
        ))}
        {children}
        <Group gap="sm">
          <ToolButton
            primary
            label="Proceed to Import"
            icon={IconFileImport}
            disabled={!result.mayProceed}
            onClick={onProceed}
          />
          <Button variant="default" onClick={onCancel}>
            {translate("Cancel")}
          </Button>
          <Text c="dimmed">
            <strong>{translate("Note")}</strong> {translate("Only Valid Items will be Imported.")}
          </Text>
        </Group>
      </Stack>
    </Paper>
  );
}
