export interface Success<Data> {
  success: true;
  message: string;
  data: Data;
}

export interface Failure {
  success: false;
  message: string;
  /** Some operations put the reason here and keep `message` general. */
  data?: unknown;
}

/** The answer of a back-end operation. */
export type Envelope<Data> = Success<Data> | Failure;

export function FormatResponse<Data>(success: true, message: string, data: Data): Success<Data>;
export function FormatResponse(success: false, message: string, data?: unknown): Failure;
export function FormatResponse(success: boolean, message: string, data?: unknown): Envelope<unknown> {
  return { success, message, data };
}
