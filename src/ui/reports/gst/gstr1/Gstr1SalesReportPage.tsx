/*
 * Shows the GSTR-1 sales report in two views that share one period. The invoice list is drawn in
 * both, and the portal view puts the tabs of the return's sections above it. Both sheets are held
 * by the page, so the export menu can save the CSV of the one in front. The JSON file takes
 * another path: it is read anew for the period, and any faults found must be accepted before it is
 * saved.
 */
import { Button, List, Menu, Stack } from "@mantine/core";
import { IconCheck, IconChevronDown, IconDownload } from "@tabler/icons-react";
import { useMemo, useState } from "react";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { downloadFile, withExportStamp } from "#ui/core/kit/download.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { DetailTabs } from "#ui/core/kit/page/tabs.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { typeFilter } from "../../frame/filters.tsx";
import { ReportFrame } from "../../frame/ReportScreen.tsx";
import { type Choice, rowsFrom } from "../../frame/report.ts";
import { useChoice } from "../../frame/useChoice.tsx";
import { type OpenSheet, useSheet } from "../../frame/useSheet.tsx";
import { gstr1SalesReport } from "../../slices.ts";
import { returnLineColumns } from "../returnLines.ts";
import type { FileFault } from "./fileFaults.ts";
import { readGstr1Json } from "./readReturn.ts";
import { gstr1Csv, sections } from "./sections.ts";

type SectionKey = keyof typeof sections;

/**
 * The key is spread into the slice's argument beside the period's bounds, so it has to be the name
 * under which the slice expects the voucher type.
 */
const filters = { reportType: typeFilter<VoucherType>(["sales_invoice", "sales_return", "credit_note"]) };

const invoiceView = {
  title: "Invoice View",
  ...rowsFrom(gstr1SalesReport),
  columns: returnLineColumns,
  empty: "No Sales Summary found.",
  csv: gstr1Csv("Invoice View"),
};

/**
 * Keeps the dialog readable when a fault touches a great many vouchers.
 */
const NAMED_AT_MOST = 20;

/**
 * With 23 subjects the first 20 are listed and " (+3)" follows; with exactly 20 nothing is added.
 */
const named = (subjects: string[]) =>
  subjects.slice(0, NAMED_AT_MOST).join(", ") +
  (subjects.length > NAMED_AT_MOST ? ` (+${subjects.length - NAMED_AT_MOST})` : "");

/**
 * The message serves as the React key, so no two faults in one list may share a message.
 */
const acceptFaults = (faults: FileFault[]) =>
  confirm({
    title: "Check before filing",
    message: (
      <List size="sm" spacing="xs">
        {faults.map(({ message, subjects }) => (
          <List.Item key={message}>
            {translate(message)} <b>{named(subjects)}</b>
          </List.Item>
        ))}
      </List>
    ),
    confirmLabel: "Export anyway",
  });

function ExportMenu({ choice, sheet }: { choice: Choice; sheet: OpenSheet }) {
  const dispatch = useAppDispatch();
  const { busy, run } = useBusy();
  const save = (work: () => unknown) =>
    run(() => {
      // The result is not looked at, so this can hold back an export only by throwing, and then
      // `work` is not called. It stands inside `run` so that such an error takes the same way as
      // one from the export itself.
      requireTakenTexts();
      return work();
    });

  async function downloadGstr1Json() {
    // Only the bounds are passed, so the voucher type chosen on screen does not narrow the file.
    // Since the read is its own, the menu item need not wait for a sheet to be ready.
    const { text, faults } = await dispatch(readGstr1Json(choice.bounds));
    // Without faults no question is asked. A refusal ends here, before anything is downloaded.
    if (faults.length > 0 && !(await acceptFaults(faults))) return;
    downloadFile(new Blob([text], { type: "application/json" }), `${withExportStamp("GSTR-1_sales_report_JSON")}.json`);
  }

  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <Button variant="default" loading={busy} leftSection={<IconDownload size={16} />}>
          {translate("Export")}
        </Button>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Item onClick={() => save(downloadGstr1Json)}>{translate("Export as JSON")}</Menu.Item>
        <Menu.Item disabled={!sheet.isReady} onClick={() => save(sheet.saveCsv)}>
          {translate("Export as Excel")}
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}

const views = [
  { label: "Invoice View", isPortal: false },
  { label: "GST Portal View", isPortal: true },
];

function ViewMenu({ isPortalView, onChange }: { isPortalView: boolean; onChange(isPortalView: boolean): void }) {
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <Button variant="default" rightSection={<IconChevronDown size={16} />}>
          {translate("View Options")}
        </Button>
      </Menu.Target>
      <Menu.Dropdown>
        {views.map(({ label, isPortal }) => (
          <Menu.Item
            key={label}
            rightSection={isPortal === isPortalView && <IconCheck size={15} />}
            onClick={() => onChange(isPortal)}
          >
            {translate(label)}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}

export default function Gstr1SalesReportPage() {
  const { choice, period, periodOnTabs, controls, reset } = useChoice(filters);
  const [isPortalView, setPortalView] = useState(false);
  const [sectionKey, setSectionKey] = useState<SectionKey>("B2B");

  // The voucher type plays no part in the sections, and they are not read while they are hidden.
  const sectionChoice = useMemo(
    () => ({ ...choice, filters: {}, prompt: isPortalView ? choice.prompt : "GST Portal View" }),
    [choice, isPortalView],
  );
  const invoices = useSheet(invoiceView, choice);
  // Another tab puts another section's hook in this same place, so the sections' hooks must call
  // the same React hooks in the same order. While the view is hidden, the prompt in
  // `sectionChoice` is there to be non-empty, which makes a reader skip; its text is not drawn.
  const section = sections[sectionKey].useSheet(sectionChoice);
  // Only the chosen tab gets content, the others get `false`, so one section at a time is read.
  const tabs = Object.keys(sections).map((key) => ({
    key,
    title: key,
    component: key === sectionKey && section.content,
  }));

  return (
    <ReportFrame
      title="GSTR-1 (Sales)"
      period={period}
      periodOnTabs={periodOnTabs}
      controls={!isPortalView && controls}
      onReset={reset}
      actions={
        <>
          <ExportMenu choice={choice} sheet={isPortalView ? section : invoices} />
          <ViewMenu isPortalView={isPortalView} onChange={setPortalView} />
        </>
      }
    >
      {isPortalView && (
        <Stack flex="none" h="calc(100% - 90px)" mih={420}>
          <DetailTabs tabs={tabs} activeKey={sectionKey} onTabChange={(key) => setSectionKey(key as SectionKey)} />
        </Stack>
      )}
      <Stack flex={1} mih={isPortalView ? 450 : 0}>
        {invoices.content}
      </Stack>
    </ReportFrame>
  );
}
