import type { Backend } from "../../context.ts";

export async function confirmClearData(_: undefined, backend: Backend): Promise<number> {
  const answer = await backend.shell.showMessageBox({
    type: "warning",
    title: "Confirmation",
    message: "Are you sure you want to clear all data?",
    buttons: ["Yes", "No"],
    defaultId: 1,
    cancelId: 1,
  });
  if (answer === 0) void backend.sync.killSyncProcesses();
  return answer;
}

export const dataCleared = (_: undefined, { shell }: Backend) => shell.reloadPage();
