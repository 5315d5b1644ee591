import type Joi from "joi";
import type { Knex } from "knex";
import { type Envelope, type Failure, FormatResponse, type Success } from "#shared/bridge/envelope.ts";
import { errorMessage, isDamage } from "#shared/errors.ts";
import type { Backend } from "../../context.ts";
import { type Transaction, writeAndQueue } from "../../db/transaction.ts";
import { damagedMessage } from "../../session/storageTrouble.ts";

/** Answers one bridge member. The page's argument and answer types are inferred from it. */
export type Operation<Args, Answer> = (args: Args, backend: Backend) => Promise<Answer> | Answer;

/** Thrown by an operation to answer `success: false` with exactly this message and data. */
export class Refusal extends Error {
  readonly data: unknown;

  constructor(message: string, data?: unknown) {
    super(message);
    this.data = data;
  }
}

export interface OperationContext {
  backend: Backend;
  /** The current business's database, for reads. Inside `write`, use `tx.db`. */
  db: Knex;
  write<Result>(work: (tx: Transaction) => Promise<Result>): Promise<Result>;
}

interface Definition<Args, Data> {
  /** Checks the argument, reporting all errors at once; `run` gets the converted value. */
  schema?: Joi.Schema;
  /** The answer to an argument that the schema refuses, where it is not the general failure. */
  invalid?: (error: Joi.ValidationError) => Refusal;
  success: string | ((data: Data) => string);
  /** The message of any failure other than a `Refusal`; its reason then goes into `data`. */
  failure: string | ((reason: string) => string);
  /** Leads the line in the error log; the failure message by default. */
  logAs?: string;
  run(args: Args, context: OperationContext): PromiseLike<Data> | Data;
}

export async function openContext(backend: Backend): Promise<OperationContext> {
  const db = await backend.tenants.getKnexForCurrentTenant();
  if (!db) throw new Error("No current tenant bookmark found");
  return { backend, db, write: (work) => writeAndQueue(backend, db, work) };
}

function validated<Args>(args: Args, { schema, invalid }: Pick<Definition<Args, unknown>, "schema" | "invalid">): Args {
  if (!schema) return args;
  const { value, error } = schema.validate(args, { abortEarly: false });
  if (error) throw invalid?.(error) ?? error;
  return value;
}

/** A step of a save wraps what went wrong in it, and may be a part of another step. */
const isFromDamage = (error: unknown): boolean =>
  isDamage(error) || (error instanceof Error && isFromDamage(error.cause));

/** Knex puts the whole statement before the database's own words. That is for the log, not for the user. */
export function reasonOf(error: unknown): string {
  if (isFromDamage(error)) return damagedMessage;
  const message = errorMessage(error);
  return String(Object(error).code).startsWith("SQLITE_") ? message.replace(/^.* - /s, "") : message;
}

/** An operation on the current business: opens its database, validates, logs failures and builds the envelope. */
export function operation<Args = void, Data = undefined>(
  definition: Definition<Args, Data>,
): Operation<Args, Envelope<Data>> {
  const { success, failure, logAs, run } = definition;

  function failed(error: unknown, backend: Backend): Failure {
    if (error instanceof Refusal) {
      backend.logger.warn(logAs ? `${logAs}: ${error.message}` : error.message);
      return FormatResponse(false, error.message, error.data);
    }
    const reason = reasonOf(error);
    const message = typeof failure === "string" ? failure : failure(reason);
    backend.logger.error(logAs ?? message, error);
    return FormatResponse(false, message, reason);
  }

  return async (args, backend) => {
    try {
      const data = await run(validated(args, definition), await openContext(backend));
      return FormatResponse(true, typeof success === "string" ? success : success(data), data);
    } catch (error) {
      return failed(error, backend);
    }
  };
}

/** Like `operation`, but a failure is not answered: the page's request fails with its message. */
export function rejectingOperation<Args = void, Data = undefined>(
  definition: Definition<Args, Data>,
): Operation<Args, Success<Data>> {
  const answer = operation(definition);
  return async (args, backend) => {
    const envelope = await answer(args, backend);
    if (!envelope.success) throw new Error(envelope.message);
    return envelope;
  };
}

/** Like `rejectingOperation`, but a success is answered without the envelope. */
export function valueOperation<Args = void, Data = undefined>(
  definition: Omit<Definition<Args, Data>, "success">,
): Operation<Args, Data> {
  const answer = rejectingOperation({ ...definition, success: "" });
  return async (args, backend) => (await answer(args, backend)).data;
}

/** Like `operation`, but only a failure is answered in the envelope. */
export function bareOperation<Args = void, Data = undefined>(
  definition: Omit<Definition<Args, Data>, "success">,
): Operation<Args, Data | Failure> {
  const answer = operation({ ...definition, success: "" });
  return async (args, backend) => {
    const envelope = await answer(args, backend);
    return envelope.success ? envelope.data : envelope;
  };
}

interface GuardedDefinition<Args, Answer, Failed> {
  run(args: Args, backend: Backend): PromiseLike<Answer> | Answer;
  /** Leads the line in the error log. */
  logAs: string;
  failed(reason: string, error: unknown): Failed;
}

/** An operation that needs no business database, or whose answers are not the envelope. A failure is logged and answered. */
export function guardedOperation<Args = void, Answer = undefined, Failed = undefined>({
  run,
  logAs,
  failed,
}: GuardedDefinition<Args, Answer, Failed>): Operation<Args, Answer | Failed> {
  return async (args, backend) => {
    try {
      return await run(args, backend);
    } catch (error) {
      backend.logger.error(logAs, error);
      return failed(errorMessage(error), error);
    }
  };
}
