import { Refusal } from "./refusal.ts";

/** A batch holds everything that a terminal did offline, product pictures included. */
const SIGNED_IN_LIMIT = 256 * 1024 * 1024;
const ANONYMOUS_LIMIT = 64 * 1024;

async function readBytes(request: Request, limit: number) {
  const chunks: Uint8Array[] = [];
  let size = 0;
  for await (const chunk of request.body ?? []) {
    size += chunk.length;
    if (size > limit) throw new Refusal(413, "too_large", "The request is too large.");
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

async function parseForm(bytes: Buffer<ArrayBuffer>, contentType: string) {
  const form = await new Response(bytes, { headers: { "Content-Type": contentType } }).formData();
  const fields = [...form].map(async ([name, value]) => [
    name,
    typeof value === "string" ? value : Object.assign(Buffer.from(await value.arrayBuffer()), { name: value.name }),
  ]);
  return Object.fromEntries(await Promise.all(fields));
}

/** The request's JSON, or the fields of its form with each file as a named buffer. No body reads as an empty record. */
export async function readBody(request: Request, isSignedIn: boolean): Promise<unknown> {
  const bytes = await readBytes(request, isSignedIn ? SIGNED_IN_LIMIT : ANONYMOUS_LIMIT);
  const contentType = request.headers.get("Content-Type") ?? "";
  try {
    return contentType.includes("form") ? await parseForm(bytes, contentType) : JSON.parse(bytes.toString() || "{}");
  } catch {
    throw new Refusal(400, "bad_request", "The request body could not be read.");
  }
}
