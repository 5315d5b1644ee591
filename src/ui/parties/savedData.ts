import type { Envelope } from "#shared/envelope.ts";
import { recordsIn } from "#shared/json.ts";

/** The data of a save's answer. A refusal gives its reasons as its data: the failed checks, an error or a text. */
export async function savedData<Data>(request: Promise<Envelope<Data>>, fallback?: string): Promise<Data> {
  const answer = await request;
  if (answer.success) return answer.data;
  const reasons =
    typeof answer.data === "string" ? [answer.data] : recordsIn(answer.data).map(({ message }) => message);
  throw new Error(reasons.filter(Boolean).join(", ") || fallback || answer.message);
}
