import type { PastImport } from "#shared/imports/jobs.ts";

/** What a past import amounts to, whatever the server calls it. */
export function importStatusOf({ status, success_count, failed_count, error }: PastImport): string {
  if (failed_count > 0) return success_count > 0 ? "partial" : "failed";
  return error && status !== "partial" ? "failed" : status || "pending";
}

export function formatImportDateTime(stamp: string | null): string {
  if (!stamp) return "-";
  const time = { hour: "2-digit", minute: "2-digit", second: "2-digit" } as const;
  return new Date(stamp).toLocaleString("en-IN", { day: "2-digit", month: "short", year: "numeric", ...time });
}
