/*
 * Asks the user to confirm clearing, with the cost in unsent changes spelled out in the question.
 * It deletes nothing: the page gets the button index and requests the deletion separately.
 */
import type { Backend } from "../../context.ts";
import { countUnsentChanges } from "../../db/dataFolder.ts";

function lossOf(unsentChanges: number | null): string {
  if (unsentChanges === 0) return "";
  return ` Changes that have not reached the server will be lost: ${unsentChanges ?? "their number is unknown"}.`;
}

export async function confirmClearData(_: undefined, backend: Backend): Promise<number> {
  const answer = await backend.shell.showMessageBox({
    type: "warning",
    title: "Confirmation",
    message: `Are you sure you want to clear all data?${lossOf(countUnsentChanges(backend.shell.dataDir))}`,
    buttons: ["Yes", "No"],
    defaultId: 1,
    cancelId: 1,
  });
  // Index 0 is "Yes". The stop is not awaited here; `clearAllData` awaits one before it deletes.
  if (answer === 0) void backend.sync.killSyncProcesses();
  return answer;
}

export const dataCleared = (_: undefined, { shell }: Backend) => shell.reloadPage();
