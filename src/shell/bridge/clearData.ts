import type { Envelope } from "#shared/bridge/envelope.ts";
import { bridgeTable, internalMembers } from "#shared/bridge/table.ts";
import type { Transport } from "./transport.ts";

const YES = 0;

/** A database that the page holds open is deleted as soon as the reload closes it. */
function deleteDatabase(name: string): Promise<unknown> {
  return new Promise((resolve) => {
    const request = indexedDB.deleteDatabase(name);
    for (const event of ["success", "blocked", "error"]) request.addEventListener(event, resolve);
  });
}

async function clearLocalData(transport: Transport): Promise<void> {
  if ((await transport.request(internalMembers.confirmClearData.channel)) !== YES) return;
  const answer = (await transport.request(bridgeTable.config.clearAllData.channel)) as Envelope<unknown>;
  if (!answer.success) throw new Error(answer.message);
  const databases = await indexedDB.databases();
  await Promise.all(databases.map(({ name }) => name && deleteDatabase(name)));
  localStorage.clear();
  sessionStorage.clear();
  // The reload that this asks for cuts its answer off.
  transport.request(internalMembers.dataCleared.channel).catch(() => {});
}

/** Carries out the menu's "Clear Local Data" in the page, whose storage only the page can reach. */
export function handleClearData(transport: Transport): void {
  transport.subscribe(internalMembers.onClearDataConfirmation.channel, () => {
    clearLocalData(transport).catch((error) => {
      console.error("Error clearing data", error.message);
      // The back end has let go of the business, and refuses every save.
      alert("The data could not be cleared. Please restart the app.");
    });
  });
}
