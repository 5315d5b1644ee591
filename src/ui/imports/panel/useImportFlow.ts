import { useRef, useState } from "react";
import { errorMessage } from "#shared/errors.ts";
import { readCsv, unreadableCsvMessage } from "#shared/files/csv.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { type ChosenFile, checkFile, type Order, sendFile } from "./actions.ts";
import type { CheckResult } from "./checks.ts";
import { panels } from "./panels.ts";

interface Flow {
  fileName?: string;
  /** Absent when the file could not be read. */
  file?: ChosenFile;
  /** Why the file cannot be checked at all. */
  fault?: string;
  result?: CheckResult;
  /** Why the last upload failed. */
  refusal?: string;
  work?: "reading" | "pausing" | "sending";
}

const WORKBOOK_NAME = /\.(xls[bmx]?|ods)$/i;
const workbookMessage = 'This is a workbook. Save a copy of it as "CSV UTF-8", and choose that copy.';

/** The way of one file: read, checked, confirmed and sent. Each step replaces the whole state, so nothing stale stays. */
export function useImportFlow(order: Order) {
  const dispatch = useAppDispatch();
  const [flow, setFlow] = useState<Flow>({});
  const turn = useRef(0);
  const { fileName, file } = flow;
  const { emptyReason, pauseMs } = panels[order.kind];

  /** Answers the setter for what follows. Once a later step has begun, it does nothing, and answers false. */
  function begin(state: Flow) {
    const own = ++turn.current;
    setFlow(state);
    return (next: Flow): boolean => {
      if (own === turn.current) setFlow(next);
      return own === turn.current;
    };
  }

  async function choose(chosen: File) {
    const { name, type } = chosen;
    const show = begin({ fileName: name, work: "reading" });
    const bytes = await chosen.arrayBuffer().catch(() => null);
    const table = bytes && readCsv(new Uint8Array(bytes));
    if (!table) {
      const unreadable = WORKBOOK_NAME.test(name) ? workbookMessage : unreadableCsvMessage;
      return show({ fileName: name, fault: translate(bytes ? unreadable : "Unable to read file") });
    }
    show({ fileName: name, file: { name, type, content: new Blob([bytes]), table } });
  }

  async function check() {
    if (!file) return;
    const show = begin({ fileName, file });
    if (file.table.rows.length === 0) {
      return show({
        fileName,
        fault: `${translate("Error")}: ${translate(emptyReason)} ${translate("in the bulk data!")}`,
      });
    }
    const result = await dispatch(checkFile(order, file.table));
    if (result.invalidCount === 0) {
      show({ fileName, file, work: "pausing", result: order.kind === "lead" ? result : undefined });
      await new Promise((resolve) => setTimeout(resolve, pauseMs));
    }
    show({ fileName, file, result });
  }

  async function proceed(): Promise<void> {
    const isSure = await confirm({ title: "Import", message: "Are you sure you want to import?", confirmLabel: "OK" });
    if (!file || !isSure) return;
    const show = begin({ fileName, file, result: flow.result });
    const result = await dispatch(checkFile(order, file.table));
    // The valid vouchers of a file are imported without the others. A file of any other kind must be valid throughout.
    const goes = order.kind === "voucher" ? result.mayProceed : result.invalidCount === 0;
    const isWanted = show({ fileName, file, result, work: goes ? "sending" : undefined });
    if (!goes || !isWanted) return;
    await dispatch(sendFile(order, file, result)).then(
      () => show({}),
      (error) => show({ fileName, file, result, refusal: errorMessage(error) }),
    );
  }

  return {
    ...flow,
    choose,
    check,
    proceed,
    clear: () => void begin({}),
    /** Drops the result of the check but not the file, after a change of the plan that it was checked for. */
    forgetResult: () => void (file && begin({ fileName, file })),
  };
}
