/*
 * Shows the labels of a run as the chosen output would arrange them, one page at a time. The page
 * size and the run's total go to the paging hook, whose offset then picks the slots to draw. Only
 * those slots are rendered, so a run of thousands of labels stays quick to show.
 */
import { Button, Group, Paper, Stack, Text, Title } from "@mantine/core";
import { IconBarcode } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { a4Grid, expandLabelCopies, type LabelOutput, type LabelRun, labelTotal } from "../labelRun.ts";
import { usePage } from "../usePage.ts";
import { A4Sheet, OpenLabelPreviewTable, RollSheet } from "./sheets.tsx";

const labelPreviewPageSize = 25;

interface PreviewPanelProps {
  run: LabelRun;
  output: LabelOutput;
  /** Stands at the right of the heading. */
  control: ReactNode;
}

export function PreviewPanel({ run, output, control }: PreviewPanelProps) {
  const { products, copies, style } = run;
  // For A4, a page of the preview is one sheet of paper, so its size follows from the label's
  // dimensions. The other outputs have no sheet, and show 25 labels at a time.
  const pageSize = output === "a4" ? a4Grid(style).capacity : labelPreviewPageSize;
  // Changes with the output, the number of products, the copies, and the label's size, gap or
  // format. It serves twice: for the paging, and as part of the key that rebuilds the scrolling
  // area.
  const listKey = [output, products.length, copies, style.width, style.height, style.gap, style.format].join();
  const { page, pageCount, offset, previous, next } = usePage(labelTotal(run), pageSize, listKey);
  // With pages of 25, an offset of 50 gives the third page. An empty result shows the hint to
  // select a product.
  const slots = expandLabelCopies(run, offset, pageSize);
  // Creating these elements costs little, as React renders only the one that is placed in the
  // page. The names must match the values of the output.
  const sheets = {
    direct: <RollSheet slots={slots} style={style} />,
    a4: <A4Sheet slots={slots} style={style} />,
    openLabel: <OpenLabelPreviewTable slots={slots} offset={offset} />,
  };

  return (
    <Paper withBorder component="section" aria-label={translate("Preview")} p="sm" flex={1} miw={0}>
      <Stack gap="xs" h="100%">
        <Group justify="space-between">
          <Title order={2} fz="md">
            {translate("Preview")}
          </Title>
          {control}
        </Group>
        {/* A new page starts at its top. */}
        <Stack key={`${listKey}:${page}`} flex="1 1 0" bg="gray.1" p="sm" bdrs="sm" style={{ overflow: "auto" }}>
          {slots.length > 0 ? (
            <div>{sheets[output]}</div>
          ) : (
            <EmptyState icon={IconBarcode} message="Please select a product first" />
          )}
        </Stack>
        <Group gap="xs" wrap="nowrap" mih={30}>
          <Text size="xs" c="dimmed" mr="auto">
            <b>{translate("Preview Check")}</b>{" "}
            {translate("Select products and output type to check barcode labels here.")}
          </Text>
          {pageCount > 1 && (
            <Group gap="xs" flex="none">
              <Button variant="default" size="xs" {...previous}>
                {translate("Previous")}
              </Button>
              <Text size="xs">{`${page} / ${pageCount}`}</Text>
              <Button variant="default" size="xs" {...next}>
                {translate("Next")}
              </Button>
            </Group>
          )}
        </Group>
      </Stack>
    </Paper>
  );
}
