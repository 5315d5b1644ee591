// The PDF kit works in a thread of its own, so that no scan or keystroke waits while it starts or lays out pages.
import { errorMessage } from "#shared/errors.ts";
import { registerInvoiceFonts } from "../blocks/fonts.ts";
import { originalOnly } from "../copies/printPreferences.ts";
import { writeTheme2Pdf } from "../layouts/theme2/Theme2.tsx";
import { previewSampleVoucher } from "../model/previewSampleVoucher.ts";
import { writeInvoicePdf } from "../themes/writeInvoicePdf.tsx";

const writers = { writeInvoicePdf, writeTheme2Pdf };

export type Writers = typeof writers;
export interface PdfOrder {
  writer: keyof Writers;
  request: Parameters<Writers[keyof Writers]>;
}
export type PdfAnswer = { file: Blob } | { error: string };

registerInvoiceFonts();
// The first file takes twice as long as the next, so it is one that nobody waits for.
writeInvoicePdf({ voucher: previewSampleVoucher, settings: {} }, originalOnly).catch(() => {});

addEventListener("message", async ({ data, ports: [reply] }: MessageEvent<PdfOrder>) => {
  const file: Promise<Blob> = Reflect.apply(writers[data.writer], null, data.request);
  const answer = file.then(
    (file): PdfAnswer => ({ file }),
    (error): PdfAnswer => ({ error: errorMessage(error) }),
  );
  reply?.postMessage(await answer);
});
