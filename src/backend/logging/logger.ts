import dayjs from "dayjs";
import { errorMessage } from "#shared/errors.ts";
import { createLogFolders, dailyFileWriter } from "./logFiles.ts";

export interface LogEntry {
  timestamp: string;
  level: "info" | "warn" | "error";
  message: string;
}

export type LogSink = (entry: LogEntry) => void;

export interface Logger {
  info(message: string): void;
  warn(message: string): void;
  error(message: string, error?: unknown): void;
  /** Adds a sink, in place of an earlier one of that name. */
  add(name: string, sink: LogSink): void;
}

const formatLine = ({ timestamp, level, message }: LogEntry) => `[${timestamp}] [${level}] ${message}`;

/** Adds what went wrong, and where in the source. */
function withReason(message: string, error: unknown): string {
  if (typeof error !== "object" || error === null || !("message" in error)) return message;
  const place = /src[\\/][^\s:]+:\d+/.exec(String(Object(error).stack));
  return `${message} ${errorMessage(error)}${place ? ` (${place[0]})` : ""}`;
}

/** A screen repeats a failed read every 10 s, or every minute while its window is hidden. */
const REPEATED_WITHIN_MS = 90_000;

/** Tells of a failure whether the same words have come just before. */
function createMemory(): (words: string) => boolean {
  const lastTimes = new Map<string, number>();
  return (words) => {
    const now = performance.now();
    // The eldest come first, as each is added anew.
    for (const [old, time] of lastTimes) {
      if (now - time <= REPEATED_WITHIN_MS) break;
      lastTimes.delete(old);
    }
    const isRepeated = lastTimes.delete(words);
    lastTimes.set(words, now);
    return isRepeated;
  };
}

/** A logger that writes only to the sinks added to it. What goes on failing in the same words is written once. */
function createLogger(): Logger {
  const sinks = new Map<string, LogSink>();
  const isRepeated = createMemory();

  const writer = (level: LogEntry["level"]) => (message: string, error?: unknown) => {
    const entry = { timestamp: dayjs().format("YYYY-MM-DD HH:mm:ss"), level, message: withReason(message, error) };
    // Each day's file names it anew, as a report of an issue takes only today's along.
    const day = entry.timestamp.slice(0, 10);
    if (level !== "info" && isRepeated(`${day} ${level} ${entry.message}`)) return;
    for (const sink of sinks.values()) {
      try {
        sink(entry);
      } catch {
        // An entry that cannot be written must not fail the operation that logged it.
      }
    }
  };

  return {
    info: writer("info"),
    warn: writer("warn"),
    error: writer("error"),
    add: (name, sink) => void sinks.set(name, sink),
  };
}

/**
 * The program's one logger: the daily info and error files, and the standard output. Of a console's window only a
 * developer has the lines: whoever clicks into it on Windows marks text, and the program would wait there until that ends.
 */
export function initializeLogger(dataDir: string, isDevelopment = false): Logger {
  createLogFolders(dataDir);
  const writeInfo = dailyFileWriter(dataDir, "info");
  const writeError = dailyFileWriter(dataDir, "error");
  const logger = createLogger();
  logger.add("info", (entry) => writeInfo(formatLine(entry)));
  logger.add("error", (entry) => {
    if (entry.level === "error") writeError(formatLine(entry));
  });
  if (isDevelopment || !process.stdout.isTTY) logger.add("console", (entry) => console.log(formatLine(entry)));
  return logger;
}
