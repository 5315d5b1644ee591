/** For a screen that is about to show an invoice. A failure is left to the screen's own load, which reports it. */
export function preloadPdfKit(): void {
  void Promise.allSettled([import("./pdfWriter.ts"), import("#ui/core/kit/pdf/pdfReader.ts")]);
}
