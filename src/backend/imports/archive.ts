import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";

const sanitizeFileName = (name: string) => name.replace(/[^A-Za-z0-9._-]/g, "_");

/** Each business counts its jobs from 1, so each has a folder of its own. */
export const getImportArchiveDir = (dataDir: string, tenantId: number | string) =>
  join(dataDir, "vorn", "imports", String(Number(tenantId)));

export const archivedName = (queueId: number, fileName?: string | null) =>
  `${queueId}__${sanitizeFileName(fileName || "import.csv")}`;

export async function archiveCsv(folder: string, name: string, content: Buffer): Promise<string> {
  await mkdir(folder, { recursive: true, mode: 0o700 });
  await writeFile(join(folder, name), content);
  return join(folder, name);
}
