import { useWindowEvent } from "@mantine/hooks";
import { useEffect, useEffectEvent } from "react";
import { useNavigate } from "react-router";
import type { ImportNotificationEvent, ImportStatusEvent } from "#shared/bridge/events.ts";
import { allImportKinds, type ImportKind } from "#shared/imports/kinds.ts";
import { bridge, logError } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useEvery } from "#ui/core/kit/useEvery.ts";
import { selectIsInBusiness } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { bridgeOf } from "../kinds.ts";
import { readImportStatus, selectIsRunning, updateImportStatus } from "./store.ts";

const POLL_MS = 10_000;

/** Reads a kind's status as a business opens, and again while its job runs, in case the final event is missed. */
function StatusFollower({ kind }: { kind: ImportKind }) {
  const dispatch = useAppDispatch();
  const isRunning = useAppSelector((state) => selectIsRunning(state, kind));
  useEvery(POLL_MS, isRunning, () => dispatch(readImportStatus(kind)));
  useEffect(() => {
    const { on, off } = bridgeOf(kind);
    const listener = ({ summary }: ImportStatusEvent) => void dispatch(updateImportStatus({ kind, summary }));
    on(listener);
    void dispatch(readImportStatus(kind));
    return () => void off(listener);
  }, [dispatch, kind]);
  return null;
}

/** The one result that gets no desktop notice. */
function tellOfFailedParties({ action, type, status }: ImportNotificationEvent): void {
  if (action === "shown" && type === "party" && status === "failed") notify.error("Party import failed");
}

function useImportNotices(): void {
  const navigate = useNavigate();

  /** The back end keeps a clicked notice's route until it is cleared, so it opens once however often it is told. */
  async function openClickedRoute(): Promise<void> {
    const pending = await bridge.ele
      .peekImportNavigation()
      .catch((error) => logError("Failed to restore import navigation", error));
    if (pending?.source !== "notification-click") return;
    await bridge.ele.clearImportNavigation().catch((error) => logError("Failed to clear import navigation", error));
    await navigate(pending.route);
  }

  const onNavigate = useEffectEvent(openClickedRoute);
  useWindowEvent("focus", openClickedRoute);
  useEffect(() => {
    const listener = () => void onNavigate();
    bridge.ele.onImportNavigate(listener);
    bridge.ele.onImportNotification(tellOfFailedParties);
    listener();
    return () => {
      bridge.ele.offImportNavigate(listener);
      bridge.ele.offImportNotification(tellOfFailedParties);
    };
  }, []);
}

export function ImportsResident() {
  const isInBusiness = useAppSelector(selectIsInBusiness);
  const businessEpoch = useAppSelector((state) => state.sharedSlice.businessEpoch);
  useImportNotices();
  return isInBusiness && allImportKinds.map((kind) => <StatusFollower key={`${businessEpoch}:${kind}`} kind={kind} />);
}
