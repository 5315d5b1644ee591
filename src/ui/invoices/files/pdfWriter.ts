/*
 * Turns a writer's name and its arguments into a finished PDF Blob, in a worker where one has
 * started and on the calling thread otherwise. The one worker serves all calls, while each call
 * opens a message channel of its own, so that the answers to overlapping calls cannot be mixed up.
 */
import { logError } from "#ui/core/bridge.ts";
import type { PdfAnswer, PdfOrder } from "./pdfThread.ts";
import PdfThread from "./pdfThread.ts?worker";
import type { Writers } from "./writers.ts";

/** Null where none can start. The page loads this module, and with it the PDF kit, on first use. */
const started = new Promise<Worker>((resolve, reject) => {
  const thread = new PdfThread();
  thread.addEventListener("message", () => resolve(thread), { once: true });
  thread.addEventListener("error", reject, { once: true });
}).catch((error) => {
  logError("Invoices are written without a thread of their own", error);
  return null;
});

export async function writePdf<Writer extends keyof Writers>(
  writer: Writer,
  ...request: Parameters<Writers[Writer]>
): Promise<Blob> {
  const thread = await started;
  if (!thread) return (await import("./writers.ts")).write(writer, request);

  const { port1: reply, port2 } = new MessageChannel();
  const answered = new AbortController();
  try {
    const answer = await new Promise<PdfAnswer>((resolve) => {
      reply.onmessage = ({ data }) => resolve(data);
      const fail = () => resolve({ error: "The document could not be shown" });
      // The worker's error event names no order, so it fails every call that is still waiting. The
      // signal takes this listener off again once its own call has ended.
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
