// The PDF kit works in a thread of its own, so that no scan or keystroke waits while it starts or lays out pages.
import { errorMessage } from "#shared/errors.ts";
import { originalOnly } from "../copies/printPreferences.ts";
import { previewSampleVoucher } from "../model/previewSampleVoucher.ts";
import { type WriterRequest, type Writers, write } from "./writers.ts";

export interface PdfOrder {
  writer: keyof Writers;
  request: WriterRequest;
}
export type PdfAnswer = { file: Blob } | { error: string };

// The first file takes twice as long as the next, so it is one that nobody waits for.
write("writeInvoicePdf", [{ voucher: previewSampleVoucher, settings: {} }, originalOnly]).catch(() => {});

addEventListener("message", async ({ data: { writer, request }, ports: [reply] }: MessageEvent<PdfOrder>) => {
  const answer = write(writer, request).then(
    (file): PdfAnswer => ({ file }),
    (error): PdfAnswer => ({ error: errorMessage(error) }),
  );
  reply?.postMessage(await answer);
});

// Tells the page that the thread has started.
postMessage(null);
