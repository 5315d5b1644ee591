import { api, bridge, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export type LogKind = "info" | "error";

const readers = {
  info: { listDays: "infoFileList", readDay: "infoLogFile" },
  error: { listDays: "errorFileList", readDay: "readLogFile" },
} as const;

export interface LogLine {
  timestamp: string;
  message: string;
}

/** The further lines of a message, such as a stack trace, have no time stamp: they stay with their first line. */
function joinContinued(lines: LogLine[]): LogLine[] {
  const joined: LogLine[] = [];
  for (const { timestamp, message } of lines) {
    const last = joined.at(-1);
    if (last && !timestamp) last.message += `\n${message}`;
    else joined.push({ timestamp: timestamp.replace(/[[\]]/g, ""), message });
  }
  return joined;
}

export const logDay = querySlice(
  "syncLogs",
  "setting/fetchLogs",
  async ({ kind, day }: { kind: LogKind; day: string }) => {
    const { listDays, readDay } = readers[kind];
    const days = await dataOf(bridge.log[listDays]());
    // A day on which nothing was logged has no file.
    return { days, lines: days.includes(day) ? joinContinued(await dataOf(bridge.log[readDay](day))) : [] };
  },
  { logAs: "Error while fetching Logs", watches: [] },
);

export const syncQueue = querySlice("syncQueue", "setting/fetchSyncQueue", () => dataOf(api.getSyncQueue()), {
  logAs: "Error while fetching sync queue",
  failure: "Error while fetching sync queue. Please try again later.",
});
