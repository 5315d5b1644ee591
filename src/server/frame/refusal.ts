import type { ContentfulStatusCode } from "hono/utils/http-status";
import type { z } from "zod";

/** A request that the server turns down. It rolls the request's writes back and is answered as `{ message, type }`. */
export class Refusal extends Error {
  readonly status: ContentfulStatusCode;
  readonly type: string;
  /** The messages of each field that failed validation. */
  readonly errors?: Record<string, string[]>;

  constructor(status: ContentfulStatusCode, type: string, message: string, errors?: Record<string, string[]>) {
    super(message);
    this.status = status;
    this.type = type;
    this.errors = errors;
  }
}

export function forbidden(message = "You do not have permission to do this."): Refusal {
  return new Refusal(403, "auth.forbidden", message);
}

export function notFound(what: string): Refusal {
  return new Refusal(404, "not_found", `${what} not found.`);
}

/** For input that is well formed, but breaks a rule that the user can be told. */
export function invalid(message: string): Refusal {
  return new Refusal(422, "validation", message);
}

/** For a sound request that what is stored stands in the way of. */
export function conflict(message: string): Refusal {
  return new Refusal(409, "conflict", message);
}

export function validate<Value>(schema: z.ZodType<Value>, input: unknown): Value {
  const result = schema.safeParse(input);
  if (result.success) return result.data;
  const errors = new Map<string, string[]>();
  for (const { path, message } of result.error.issues) {
    const field = path.join(".") || "body";
    errors.set(field, [...(errors.get(field) ?? []), message]);
  }
  const faults = Object.fromEntries(errors);
  // Forms leave the upper limits to the server, and show only its message.
  if (result.error.issues.every((issue) => issue.code === "too_big" && issue.origin === "number")) {
    throw new Refusal(422, "validation", "The number is too large.", faults);
  }
  throw new Refusal(422, "validation", "The given data was invalid", faults);
}
