/*
 * Shows one plan in full: its heading with the actions, the card of its file if it has one, and
 * its days. Opening the file takes one of two ways, depending on whether its path is a web
 * address. Failures are thrown from the handlers as errors and not shown here, so the buttons that
 * call them have to deal with them. The days are edited by `PlanDays`, while title, type and
 * content are changed on the form page that Edit leads to.
 */
import { Group, Paper, Stack, Text, ThemeIcon } from "@mantine/core";
import { IconDownload, IconExternalLink, IconFile, IconPencil } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import type { TrainingPlanGraph } from "#shared/records/index.ts";
import { fileAddressOn } from "#shared/sync/serverAddresses.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { appEnv } from "#ui/core/branding/edition.ts";
import { bridge } from "#ui/core/bridge.ts";
import { DeleteButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { RecordHeading } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { downloadFile } from "#ui/core/kit/download.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { selectTenantId } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { PlanTypeBadge } from "../PlanTypeBadge.tsx";
import { fileNameOf } from "../plans.ts";
import { deletePlan, fetchPlanPdf, readPlanFile } from "../store.ts";
import { PlanDays } from "./PlanDays.tsx";

/**
 * Takes `path` apart from `plan`, since the caller has already checked that it is not empty.
 */
function PlanFile({ plan, path }: { plan: TrainingPlanGraph; path: string }) {
  const tenantId = useAppSelector(selectTenantId);
  // The path also arrives by synchronisation, so nothing but a web address is handed to the system.
  async function open() {
    // The test ignores case and looks only at the start. A path such as `plans/lean.pdf` fails it,
    // so the file is read through the store and saved as `lean.pdf`.
    if (!/^https?:\/\//i.test(path)) return downloadFile(await readPlanFile(plan.id), fileNameOf(plan));
    const answer = await bridge.ele.openExternalLink(fileAddressOn(appEnv.URL, Number(tenantId), path));
    // The bridge reports a failure in its answer, so without this line a link that did not open
    // would pass unnoticed.
    if (!answer.success) throw new Error(answer.message);
  }

  return (
    <Paper withBorder p="md">
      <Group wrap="nowrap">
        <ThemeIcon variant="light" size={40} radius="md">
          <IconFile size={22} stroke={1.6} />
        </ThemeIcon>
        <Stack gap={0} flex={1} miw={0}>
          <Text fw={600} truncate>
            {plan.title}
          </Text>
          <Text size="xs" c="dimmed" truncate>
            {fileNameOf(plan)}
          </Text>
        </Stack>
        <ToolButton label="openPlan" icon={IconExternalLink} onClick={open} />
      </Group>
    </Paper>
  );
}

export function TrainingPlanDetail({ plan }: { plan: TrainingPlanGraph }) {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();

  async function download() {
    await requireOnline();
    const answer = await dispatch(fetchPlanPdf(plan.id));
    // A dispatched thunk resolves even when it has failed, so the outcome must be checked before
    // `payload` is used as the file. The cause is replaced by one general message.
    if (!fetchPlanPdf.fulfilled.match(answer)) throw new Error("Unable to download PDF. Please try again later.");
    // Colons are not allowed in Windows file names, so a time such as `10:30` becomes `10_30`.
    downloadFile(answer.payload, `plan_${plan.id}_${nowTimestamp().replace(/[:.-]/g, "_")}.pdf`);
  }

  // The PDF download is offered for dynamic plans only. An uploaded file has its own button in
  // `PlanFile`.
  const actions = (
    <>
      {isFlagOn(plan.is_dynamic) && <ToolButton label="Download PDF" icon={IconDownload} onClick={download} />}
      <ToolButton
        label="Edit"
        icon={IconPencil}
        onClick={() => navigate(`/subscription/editTrainingPlan/${plan.id}`)}
      />
      <DeleteButton named action={() => deletePlan(plan.id)} message="Training plan deleted successfully" />
    </>
  );
  return (
    <Stack gap="sm" flex={1} miw={0}>
      <RecordHeading title={plan.title} badge={<PlanTypeBadge type={plan.type} />} actions={actions} />
      <Stack gap="sm" flex={1} mih={0} style={{ overflowY: "auto" }}>
        {plan.pdf_path && <PlanFile plan={plan} path={plan.pdf_path} />}
        <PlanDays plan={plan} />
      </Stack>
    </Stack>
  );
}
