import { randomUUID } from "node:crypto";
import { mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { NotificationHistoryEntry } from "#shared/notifications/history.ts";
import { isHistoryType } from "#shared/notifications/notification.ts";
import { isRecord, parseRecord } from "#shared/values/json.ts";

const FILE_NAME = "notification_history.json";

type Entries = readonly NotificationHistoryEntry[];

const historyFileOf = (dataDir: string) => join(dataDir, "vorn", "notifications", FILE_NAME);
const backupOf = (file: string) => `${file}.bak`;

const isTime = (value: unknown) => typeof value === "string" && !Number.isNaN(Date.parse(value));

function isEntry(entry: unknown): entry is NotificationHistoryEntry {
  return (
    isRecord(entry) &&
    [entry.id, entry.tenant_id, entry.user_id, entry.title, entry.message].every((text) => typeof text === "string") &&
    isHistoryType(entry.type) &&
    [entry.created_at, entry.received_at].every(isTime) &&
    [entry.read_at, entry.dismissed_at].every((time) => time === undefined || time === null || isTime(time))
  );
}

async function readEntries(file: string): Promise<Entries> {
  const { version, notifications } = parseRecord(await readFile(file, "utf8")) ?? {};
  if (version !== 1 || !Array.isArray(notifications)) throw new Error("Invalid notification history");
  if (!notifications.every(isEntry)) throw new Error("Invalid notification history entry");
  return notifications;
}

/** The file holds the old entries or the new ones in full, whenever the program ends. */
async function writeEntries(file: string, notifications: Entries): Promise<void> {
  const temporary = `${file}.${randomUUID()}.tmp`;
  await mkdir(dirname(file), { recursive: true });
  try {
    await writeFile(temporary, JSON.stringify({ version: 1, notifications }), { mode: 0o600 });
    await rename(temporary, file);
  } finally {
    await rm(temporary, { force: true });
  }
}

const isMissing = (error: unknown) => isRecord(error) && error.code === "ENOENT";

/** Null when neither the file nor its backup exists. */
async function readWithBackup(file: string): Promise<{ entries: Entries; isBackup: boolean } | null> {
  try {
    return { entries: await readEntries(file), isBackup: false };
  } catch (fileError) {
    try {
      return { entries: await readEntries(backupOf(file)), isBackup: true };
    } catch (backupError) {
      if (isMissing(fileError) && isMissing(backupError)) return null;
      throw fileError;
    }
  }
}

/** The state before the change becomes the backup. */
export async function saveHistory(dataDir: string, before: Entries, after: Entries): Promise<void> {
  const file = historyFileOf(dataDir);
  await writeEntries(backupOf(file), before);
  await writeEntries(file, after);
}

/** Repairs a damaged file from its backup, and takes over the history that older versions kept in the folder's top. */
export async function readHistory(dataDir: string): Promise<Entries> {
  const file = historyFileOf(dataDir);
  const current = await readWithBackup(file);
  if (current?.isBackup) await writeEntries(file, current.entries);
  if (current) return current.entries;

  const legacy = await readWithBackup(join(dataDir, FILE_NAME));
  if (legacy) await saveHistory(dataDir, legacy.entries, legacy.entries);
  return legacy?.entries ?? [];
}
