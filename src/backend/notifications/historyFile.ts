import { randomUUID } from "node:crypto";
import { mkdir, readFile, rename, rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { NotificationHistoryEntry } from "#shared/notifications/history.ts";
import { isHistoryType } from "#shared/notifications/notification.ts";
import { isRecord, parseRecord } from "#shared/values/json.ts";

const FILE_NAME = "notification_history.json";

type Entries = readonly NotificationHistoryEntry[];

/** With the file's content, which takes long to make of a long history, and so is made when it is first needed. */
export interface SavedHistory {
  readonly entries: Entries;
  readonly content: Buffer;
}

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

export function historyOf(entries: Entries): SavedHistory {
  let content: Buffer | undefined;
  return {
    entries,
    get content() {
      content ??= Buffer.from(JSON.stringify({ version: 1, notifications: entries }));
      return content;
    },
  };
}

/** Adds to the content what `historyOf` would have in its place. */
export function withEntry({ entries, content }: SavedHistory, entry: NotificationHistoryEntry): SavedHistory {
  const end = `${entries.length > 0 ? "," : ""}${JSON.stringify(entry)}]}`;
  return {
    entries: [...entries, entry],
    content: Buffer.concat([content.subarray(0, -"]}".length), Buffer.from(end)]),
  };
}

async function readSaved(file: string): Promise<SavedHistory> {
  const { version, notifications } = parseRecord(await readFile(file, "utf8")) ?? {};
  if (version !== 1 || !Array.isArray(notifications)) throw new Error("Invalid notification history");
  if (!notifications.every(isEntry)) throw new Error("Invalid notification history entry");
  return historyOf(notifications);
}

/** The file holds the old content or the new one in full, whenever the program ends. */
async function writeContent(file: string, content: Buffer, flush = false): Promise<void> {
  const temporary = `${file}.${randomUUID()}.tmp`;
  await mkdir(dirname(file), { recursive: true });
  try {
    await writeFile(temporary, content, { mode: 0o600, flush });
    await rename(temporary, file);
  } finally {
    await rm(temporary, { force: true });
  }
}

const isMissing = (error: unknown) => isRecord(error) && error.code === "ENOENT";

/** Null when neither the file nor its backup exists. */
async function readWithBackup(file: string): Promise<{ history: SavedHistory; isBackup: boolean } | null> {
  try {
    return { history: await readSaved(file), isBackup: false };
  } catch (fileError) {
    try {
      return { history: await readSaved(backupOf(file)), isBackup: true };
    } catch (backupError) {
      if (isMissing(fileError) && isMissing(backupError)) return null;
      throw fileError;
    }
  }
}

/** The state before the change becomes the backup, which outlasts a power cut that empties the file. */
export async function saveHistory(dataDir: string, before: SavedHistory, after: SavedHistory): Promise<void> {
  const file = historyFileOf(dataDir);
  await writeContent(backupOf(file), before.content, true);
  await writeContent(file, after.content);
}

/** Repairs a damaged file from its backup, and takes over the history that older versions kept in the folder's top. */
export async function readHistory(dataDir: string): Promise<SavedHistory> {
  const file = historyFileOf(dataDir);
  const current = await readWithBackup(file);
  if (current?.isBackup) await writeContent(file, current.history.content);
  if (current) return current.history;

  const legacy = await readWithBackup(join(dataDir, FILE_NAME));
  if (legacy) await saveHistory(dataDir, legacy.history, legacy.history);
  return legacy?.history ?? historyOf([]);
}
