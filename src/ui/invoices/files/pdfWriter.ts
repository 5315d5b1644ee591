import type { PdfAnswer, PdfOrder, Writers } from "./pdfThread.ts";
import PdfThread from "./pdfThread.ts?worker";

// The page loads this module, and with it the PDF kit, on first use.
const thread = new PdfThread();

export async function writePdf<Writer extends keyof Writers>(
  writer: Writer,
  ...request: Parameters<Writers[Writer]>
): Promise<Blob> {
  const { port1: reply, port2 } = new MessageChannel();
  const answered = new AbortController();
  try {
    const answer = await new Promise<PdfAnswer>((resolve) => {
      reply.onmessage = ({ data }) => resolve(data);
      const fail = () => resolve({ error: "The document could not be shown" });
      thread.addEventListener("error", fail, { signal: answered.signal });
      thread.postMessage({ writer, request } satisfies PdfOrder, [port2]);
    });
    if ("error" in answer) throw new Error(answer.error);
    return answer.file;
  } finally {
    answered.abort();
    reply.close();
  }
}
