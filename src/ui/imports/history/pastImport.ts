import type { PastImport } from "#shared/imports/jobs.ts";

/** What a past import amounts to, whatever the server calls it. */
export function importStatusOf({ status, success_count, failed_count, error }: PastImport): string {
  if (failed_count > 0) return success_count > 0 ? "partial" : "failed";
  return error && status !== "partial" ? "failed" : status || "pending";
}

/** The latest import with failed records, unless a file of its name has since come in whole. They come newest first. */
export function standingFailure(imports: PastImport[]): PastImport | undefined {
  const isMended = (failed: PastImport, at: number) =>
    imports.slice(0, at).some((later) => later.file_name === failed.file_name && importStatusOf(later) === "completed");
  return imports.find((each, at) => each.failed_count > 0 && !isMended(each, at));
}

export function formatImportDateTime(stamp: string | null): string {
  if (!stamp) return "-";
  const time = { hour: "2-digit", minute: "2-digit", second: "2-digit" } as const;
  return new Date(stamp).toLocaleString("en-IN", { day: "2-digit", month: "short", year: "numeric", ...time });
}
