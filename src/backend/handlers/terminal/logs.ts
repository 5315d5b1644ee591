/*
 * Connects the page with the log files: it writes the page's messages to the logger, lists and
 * reads the logs by day, and sends today's logs to the server with a reported issue. The readers
 * are built by two factories, once per log folder, and share `reading`, which turns a thrown error
 * into a failure answer. None of the handlers lets an ordinary read, write or request error reach
 * the page as an exception.
 */
import { errorMessage } from "#shared/errors.ts";
import { isRecord } from "#shared/values/json.ts";
import type { Backend } from "../../context.ts";
import { type LogFolder, listLogDays, readLogLines, readTodayLogs } from "../../logging/logFiles.ts";
import type { LogEntry } from "../../logging/logger.ts";
import { getSyncUploadTimeoutMs, RequestError, statusOf } from "../../session/serverClient.ts";

const failure = (message: string, error: unknown) =>
  ({ success: false, message, error: { message: errorMessage(error) } }) as const;

export function logToFile(entry: Pick<LogEntry, "message" | "level">, { logger }: Backend) {
  try {
    // Levels other than "error" and "warn" are logged as "info", so an unknown level from the page
    // cannot pick some other member of the logger.
    logger[entry.level === "error" || entry.level === "warn" ? entry.level : "info"](String(entry.message));
    return { success: true, message: "Log message received and logged" } as const;
  } catch (error) {
    logger.error("Error while logging", error);
    return failure("Error logging message", error);
  }
}

/** A reader's own failure stays out of the files that it reads. */
function reading<Data>(read: () => Data) {
  try {
    return { success: true, data: read() } as const;
  } catch (error) {
    console.error("Error reading log file:", errorMessage(error));
    return failure("Error reading log file", error);
  }
}

/**
 * For example, "[a b] [info] Started" gives timestamp "[a b]", level "[info]" and message
 * "Started", brackets kept. Text that does not match becomes the message as a whole, with the
 * other two empty.
 */
function parseLine(line: string) {
  // The further lines of a message, such as a stack trace, are kept whole.
  const [, timestamp = "", level = "", message = line] = /^(\[\S+ \S+\]) (\[\w+\]) (.*)$/s.exec(line) ?? [];
  return { timestamp, level, message };
}

const dayReader =
  (folder: LogFolder) =>
  (day: string, { shell }: Backend) =>
    reading(() => {
      // The day comes from the page. Only a name that the folder's own listing contains goes on to
      // be read, so it cannot lead to another path.
      if (!listLogDays(shell.dataDir, folder).includes(day)) throw new Error("There is no log of that name");
      return readLogLines(shell.dataDir, folder, day).map(parseLine);
    });

const dayLister =
  (folder: LogFolder) =>
  (_: unknown, { shell }: Backend) =>
    reading(() => listLogDays(shell.dataDir, folder));

export const readLogFile = dayReader("error");
export const infoLogFile = dayReader("info");
export const errorFileList = dayLister("error");
export const infoFileList = dayLister("info");

/**
 * Picks the first message of the first field: `{ errors: { issue: ["Too short", "Too plain"] } }`
 * gives "Too short". An answer of another shape, or an empty `errors`, gives undefined and the
 * caller falls back to the error's own message.
 */
function firstFieldError(error: unknown): string | undefined {
  const answer = error instanceof RequestError ? error.responseData : undefined;
  const [messages] = isRecord(answer) && isRecord(answer.errors) ? Object.values(answer.errors) : [];
  return Array.isArray(messages) ? messages[0] : undefined;
}

interface IssueReport {
  issue: string;
  tenant_id: number | string | null | undefined;
  device_id: string | null | undefined;
  access_token: string | null | undefined;
}

export async function reportIssue(
  { issue, tenant_id, device_id, access_token }: IssueReport,
  { shell, server, logger }: Backend,
): Promise<{ success: boolean; message: string }> {
  let logs: string[];
  try {
    // The logs are read before anything is sent; if that fails, no report goes out.
    logs = readTodayLogs(shell.dataDir);
  } catch (error) {
    logger.error(`report-issue: failed to read today logs: ${errorMessage(error)}`);
    return { success: false, message: `Failed to read logs: ${errorMessage(error)}` };
  }
  try {
    await server.axiosRequest({
      method: "POST",
      url: "logs/report-issue",
      headers: { Authorization: `Bearer ${access_token}` },
      data: { tenant_id, device_id, device_type: "desktop", issue, logs },
      timeout: getSyncUploadTimeoutMs(),
    });
    logger.info(`Issue report submitted for tenant ${tenant_id}`);
    return { success: true, message: "Issue reported successfully" };
  } catch (error) {
    const message = firstFieldError(error) ?? errorMessage(error);
    const status = statusOf(error);
    // The status is left out when there is none to show.
    logger.error(`report-issue: API request failed${status ? ` (HTTP ${status})` : ""}: ${message}`);
    return { success: false, message };
  }
}
