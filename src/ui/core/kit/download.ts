import { type CsvCell, toCsv } from "#shared/files/csv.ts";

/** A document number may hold characters that a file name may not. */
export function safeFileName(name: string): string {
  return name.replace(/[\\/:*?"<>|]/g, "-");
}

/** Offers a document for saving through the window's download. */
export function downloadFile(content: Blob, fileName: string): void {
  const href = URL.createObjectURL(content);
  Object.assign(document.createElement("a"), { href, download: safeFileName(fileName) }).click();
  // The download reads the document after this call has returned.
  setTimeout(() => URL.revokeObjectURL(href), 60_000);
}

export function downloadCsvFile(text: string, fileName: string): void {
  downloadFile(new Blob([text], { type: "text/csv;charset=utf-8" }), fileName);
}

/** Saves records as CSV under the first record's keys. An empty list saves nothing. */
export function exportRowsAsCsv(records: Record<string, CsvCell>[], baseName: string): void {
  if (!records[0]) return;
  downloadCsvFile(toCsv([Object.keys(records[0]), ...records.map(Object.values)]), `${baseName}.csv`);
}

/** The base name of an export followed by the present date and time. */
export function withExportStamp(baseName: string): string {
  const joint = baseName.endsWith("-") ? "" : "_";
  return `${baseName}${joint}${new Date().toLocaleString().replaceAll("-", " ").replaceAll(":", "-")}`;
}
