/*
 * Runs the import page for one target, from choosing a file through checking it to sending it and
 * watching the job. The steps live in useImportFlow, whose work, file, result, fault and refusal
 * decide which parts are shown; the job's progress comes from the status store. For memberships,
 * the chosen package and plan are passed into the flow along with the target. While an import is
 * under way the upload fields and results give place to a progress overlay, and leaving the page
 * needs a confirmation.
 */
import { Alert, Button, FileButton, Group, Loader, Text, TextInput, Title } from "@mantine/core";
import { IconFileImport, IconHistory, IconReload } from "@tabler/icons-react";
import { useEffect, useRef, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { unknownHeadings } from "#shared/imports/rows.ts";
import { membershipPackages } from "#ui/catalogue/index.ts";
import { IconButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { PastImportsDialog } from "../history/PastImportsDialog.tsx";
import type { ImportTarget } from "../lists.ts";
import { readImportStatus, selectImportStatus, selectIsRunning } from "../status/store.ts";
import { Instructions, Prerequisites } from "./Instructions.tsx";
import { type OfferChoice, OfferFields, offerOf } from "./OfferFields.tsx";
import { panels } from "./panels.ts";
import { confirmLeavingImport, ImportProgressOverlay } from "./progress.tsx";
import { ResultsCard } from "./ResultsCard.tsx";
import { useImportFlow } from "./useImportFlow.ts";

type Flow = ReturnType<typeof useImportFlow>;

function UploadFields({ flow }: { flow: Flow }) {
  // Emptied after each choice, so that the same file can be chosen again once it has been mended.
  const emptyChooser = useRef<() => void>(null);
  async function take(file: File | null) {
    // A null choice leaves the flow, and any file it already holds, as it was.
    if (file) await flow.choose(file);
    // The reset waits until choose has settled, so the input still holds the file while it is
    // being read.
    emptyChooser.current?.();
  }
  return (
    <>
      <TextInput
        label={translate("Upload file")}
        placeholder={translate("No file selected")}
        withAsterisk
        readOnly
        flex={1}
        maw={360}
        value={flow.fileName ?? ""}
      />
      <FileButton resetRef={emptyChooser} onChange={take}>
        {(props) => (
          <Button variant="default" {...props}>
            {translate("Browse")}
          </Button>
        )}
      </FileButton>
      {flow.fileName && <IconButton label="Clear selected file" icon={IconReload} onClick={flow.clear} />}
    </>
  );
}

/** The failure banner asks for the past imports through the location, which is cleared so that it asks only once. */
function usePastImportsOpening() {
  const { pathname, state } = useLocation();
  const navigate = useNavigate();
  const isAsked = Boolean(state?.openPastImports);
  // useState takes isAsked as its starting value only, so clearing the location afterwards does
  // not close the dialog.
  const opening = useState(isAsked);
  // Navigating to the same path without state drops the request, and replace keeps the old entry
  // out of the history, so going back does not open the dialog again.
  useEffect(() => void (isAsked && navigate(pathname, { replace: true })), [isAsked, navigate, pathname]);
  return opening;
}

export function ImportPanel({ target }: { target: ImportTarget }) {
  const { kind } = target;
  const { prompt, statusTitle } = panels[kind];
  const dispatch = useAppDispatch();
  // Packages matter to memberships alone, so the query is skipped for the other kinds.
  const packages = useQuery(membershipPackages, kind === "membership" ? undefined : skip);
  const [choice, setChoice] = useState<OfferChoice>({});
  // Worked out on each render from the packages and the user's choice, so the defaults fill in as
  // soon as the packages arrive, with no effect to copy them into state.
  const offer = offerOf(packages.data, choice);
  const flow = useImportFlow({ ...target, ...offer });
  const [isHistoryOpen, setIsHistoryOpen] = usePastImportsOpening();

  // Asks for the kind's status on opening, so a job begun before this page was mounted can show up
  // here.
  useEffect(() => void dispatch(readImportStatus(kind)), [dispatch, kind]);
  // Its total feeds the overlay once sending is over; during sending the total is the record count
  // of the checked file.
  const job = useAppSelector((state) => selectImportStatus(state, kind));
  // The flow's own "sending" is counted too, so the page is already locked before the store
  // reports the job as running.
  const isImporting = useAppSelector((state) => selectIsRunning(state, kind)) || flow.work === "sending";
  useNavigationGuard(
    () => isImporting,
    () => confirmLeavingImport(kind),
  );

  // These headings are shown as a warning and do not block the import button.
  const leftOut = flow.file ? unknownHeadings(kind, flow.file.table.header) : [];
  // True during the pause and once a check has found no invalid rows, which hides the file fields.
  // With no result the comparison is undefined === 0, so the fields stay.
  const hasPassed = flow.work === "pausing" || flow.result?.invalidCount === 0;
  return (
    <>
      <Group justify="space-between" wrap="nowrap">
        <Title order={2} size="h3" flex={1}>
          {translate(prompt)}
        </Title>
        <ToolButton label="Past Imports" icon={IconHistory} onClick={() => setIsHistoryOpen(true)} />
      </Group>
      <Prerequisites kind={kind} />
      <Instructions target={target} />

      {kind === "membership" && !isImporting && (
        <OfferFields
          packages={packages}
          offer={offer}
          onChange={(chosen) => {
            setChoice(chosen);
            // The result was reached with the former package and plan, so it must not stand for
            // the new ones.
            flow.forgetResult();
          }}
        />
      )}
      {!isImporting && !hasPassed && (
        <Group align="flex-end" gap="sm">
          <UploadFields flow={flow} />
          {flow.file && (
            <ToolButton
              primary
              label="Import"
              icon={IconFileImport}
              disabled={packages.loading && !packages.data}
              onClick={flow.check}
            />
          )}
        </Group>
      )}
      {(flow.work === "reading" || flow.work === "pausing") && (
        <Group role="status" gap="sm">
          <Loader size="xs" />
          <Text>{translate("Processing file, please wait...")}</Text>
        </Group>
      )}
      {flow.fault && (
        <Alert color="red" flex="none">
          {flow.fault}
        </Alert>
      )}
      {leftOut.length > 0 && !isImporting && (
        <Alert
          color="orange"
          flex="none"
          title={translate("Not imported, as these headings are not in the list above")}
        >
          {leftOut.join(", ")}
        </Alert>
      )}
      {flow.result && !isImporting && (
        <ResultsCard
          kind={kind}
          fileName={flow.fileName}
          result={flow.result}
          onProceed={flow.proceed}
          onCancel={flow.clear}
        >
          {flow.refusal && (
            <Alert color="orange" title={`${translate(statusTitle)}: ${translate("stopped")}`}>
              {translate(flow.refusal)}
            </Alert>
          )}
        </ResultsCard>
      )}

      {isImporting && (
        <ImportProgressOverlay
          kind={kind}
          total={flow.work === "sending" ? flow.result?.recordCount : job?.total}
          isCovered={isHistoryOpen}
        />
      )}
      {isHistoryOpen && <PastImportsDialog kind={kind} onClose={() => setIsHistoryOpen(false)} />}
    </>
  );
}
