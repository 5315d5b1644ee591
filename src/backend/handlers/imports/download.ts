/*
 * Copies an archived import CSV to a place the user picks. The queue id is checked first, then the
 * tenant's archive folder is searched by file name, and only a found file leads to the save dialog
 * and the copy. Refusals, a cancelled dialog and thrown errors all come back as `success: false`
 * with a message.
 */
import { existsSync, readdirSync, statSync } from "node:fs";
import { copyFile } from "node:fs/promises";
import { basename, join } from "node:path";
import { errorMessage } from "#shared/errors.ts";
import type { Backend } from "../../context.ts";
import { readAppConfig } from "../../db/appConfig.ts";
import { archivedName, getImportArchiveDir } from "../../imports/archive.ts";
import { openContext } from "../frame/operation.ts";

/**
 * Turns "12__leads.csv" into "leads.csv". Only the first numeric prefix goes, so "12__7__a.csv"
 * becomes "7__a.csv".
 */
const withoutQueueId = (name: string) => basename(name).replace(/^\d+__/, "");

/** The file of that import under its expected name, else its newest other file, else the newest file of that name. */
function findArchivedCsv(folder: string, queueId: number, fileName?: string): string | undefined {
  if (!existsSync(folder)) return undefined;
  // The separator is part of the prefix: with the bare id, import 1 would also match "12__a.csv".
  const prefix = `${queueId}__`;
  const expected = archivedName(queueId, fileName);
  const modified = (name: string) => statSync(join(folder, name)).mtimeMs;
  // Newest first, so that each `find` below stops at the most recent match.
  const names = readdirSync(folder).sort((a, b) => modified(b) - modified(a));
  return (
    names.find((name) => name === expected) ??
    names.find((name) => name.startsWith(prefix)) ??
    names.find((name) => fileName && (name === fileName || name.endsWith(`__${withoutQueueId(fileName)}`)))
  );
}

export async function downloadImportFile(
  args: { queueId?: number; fileName?: string } | undefined,
  backend: Backend,
): Promise<{ success: true; path: string } | { success: false; message: string }> {
  const { shell, logger } = backend;
  const { queueId, fileName } = args ?? {};
  // A missing id becomes the text "undefined" and fails the pattern, as do 0, negatives and
  // fractions. The string "12" passes, hence `Number(queueId)` below.
  if (!/^[1-9]\d*$/.test(String(queueId))) return { success: false, message: "queueId is required" };
  try {
    const config = await readAppConfig(backend, (await openContext(backend)).db);
    const folder = getImportArchiveDir(shell.dataDir, config?.tenant_id ?? 0);
    const archived = findArchivedCsv(folder, Number(queueId), fileName);
    if (!archived) return { success: false, message: "Archived CSV file not found" };
    const path = await shell.showSaveDialog({
      title: "Save import CSV",
      defaultPath: join(shell.downloadsDir, fileName ? basename(fileName) : withoutQueueId(archived)),
      filters: [{ name: "CSV files", extensions: ["csv"] }],
    });
    if (!path) return { success: false, message: "Download cancelled" };
    await copyFile(join(folder, archived), path);
    return { success: true, path };
  } catch (error) {
    logger.error(`[import] Failed to download archived CSV: ${errorMessage(error)}`);
    return { success: false, message: errorMessage(error) };
  }
}
