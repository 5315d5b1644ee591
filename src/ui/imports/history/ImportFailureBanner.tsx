/*
 * Puts a warning above a list when the history of its kind holds a failure that still stands. The
 * history is read through the pastImports query, reread on a timer and checked again when the
 * kind's job changes; standingFailure then picks the import to warn of. A tap leads to a page the
 * user may open, or opens the history dialog in place.
 */
import { Alert, UnstyledButton } from "@mantine/core";
import { IconAlertTriangle } from "@tabler/icons-react";
import { lazy, Suspense, useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { importKinds } from "#shared/imports/kinds.ts";
import { useEvery } from "#ui/core/kit/useEvery.ts";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { resourceLabel, settingsPages } from "../kinds.ts";
import { type ImportList, importPathOf } from "../lists.ts";
import { selectImportStatus } from "../status/store.ts";
import { standingFailure } from "./pastImport.ts";
import { pastImports } from "./store.ts";

// The banner is part of the start; the dialog's table need not be.
const PastImportsDialog = lazy(async () => ({ default: (await import("./PastImportsDialog.tsx")).PastImportsDialog }));

const REREAD_MS = 15_000;

const failureText = (count: number) =>
  count === 1
    ? translate("import has 1 failed record. Tap to view past imports.")
    : `${translate("import has")} ${count} ${translate("failed records. Tap to view past imports.")}`;

/** Warns of an import with failed records until it is dismissed, the list is left or the file has been mended. */
export function ImportFailureBanner({ list }: { list: ImportList }) {
  const { kind } = list;
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const hasRight = useAppSelector(selectMayAccess)({ right: importKinds[kind].right });
  // Offline, or without the right to the kind, the query is skipped and the timer and the effect
  // below stay idle.
  const isAsking = useOnlineStatus() && hasRight;
  const { data, refresh } = useQuery(pastImports, isAsking ? kind : skip);
  const job = useAppSelector((state) => selectImportStatus(state, kind));
  useEvery(REREAD_MS, isAsking, refresh);
  // A change in the job's state asks for the history to be ensured at once, rather than leaving it
  // to the next 15-second reread.
  useEffect(
    () => void (isAsking && job !== undefined && dispatch(pastImports.ensure(kind))),
    [dispatch, isAsking, kind, job],
  );
  const [dismissedKey, setDismissedKey] = useState<string>();
  const [isHistoryOpen, setIsHistoryOpen] = useState(false);
  // The settings page is tried before the list's own import page. The result is undefined if the
  // user may open neither.
  const page = [settingsPages[kind].to, importPathOf(list)].find(useMayOpen());

  const failed = data && standingFailure(data);
  // The count is part of the key, so a dismissal of "a1:3" no longer holds once the same import
  // reaches "a1:4", and the banner returns.
  const key = failed && `${failed.id}:${failed.failed_count}`;
  // This return must stay below the hooks, since React needs them called in the same order on each
  // render.
  if (!failed || key === dismissedKey) return null;

  function openPastImports() {
    // The import panel reads openPastImports from the location state and starts with its history
    // dialog open.
    if (page) void navigate(page, { state: { openPastImports: true, importType: kind } });
    else setIsHistoryOpen(true);
  }

  return (
    <Alert
      color="yellow"
      py="xs"
      flex="none"
      icon={<IconAlertTriangle size={18} />}
      withCloseButton
      closeButtonLabel={translate("Close")}
      onClose={() => setDismissedKey(key)}
    >
      <UnstyledButton w="100%" fz="sm" onClick={openPastImports}>
        <strong>{translate("Import Warning")}</strong>
        {`: ${resourceLabel(kind)} ${failureText(failed.failed_count)}`}
      </UnstyledButton>
      <Suspense>{isHistoryOpen && <PastImportsDialog kind={kind} onClose={() => setIsHistoryOpen(false)} />}</Suspense>
    </Alert>
  );
}
