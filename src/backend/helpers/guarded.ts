import { errorMessage } from "#shared/errors.ts";
import type { Backend } from "../context.ts";
import type { Operation } from "./operation.ts";

interface Definition<Args, Answer, Failed> {
  run(args: Args, backend: Backend): PromiseLike<Answer> | Answer;
  /** Leads the line in the error log. */
  logAs: string;
  failed(reason: string): Failed;
}

/** An operation that needs no business database, or whose answers are not the envelope. A failure is logged and answered. */
export function guardedOperation<Args = void, Answer = undefined, Failed = undefined>({
  run,
  logAs,
  failed,
}: Definition<Args, Answer, Failed>): Operation<Args, Answer | Failed> {
  return async (args, backend) => {
    try {
      return await run(args, backend);
    } catch (error) {
      backend.logger.error(logAs, error);
      return failed(errorMessage(error));
    }
  };
}
