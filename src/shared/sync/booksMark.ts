/**
 * A point in the history of a business on the server: the run of the server, and the last stamp given by then. A server
 * that was put back from a backup does not have the later points, however much has been written to it since.
 */
export interface BooksMark {
  epoch: string;
  stamp: number;
  /** The server's signature, by which it knows a mark that it gave even when its restored books lack that point. */
  seal?: string | null;
}

/** Carries the latest mark that a terminal has seen, as JSON. */
export const BOOKS_MARK_HEADER = "X-Books-Mark";

/** The type of the refusal that a terminal gets when the server does not have its mark. */
export const WENT_BACK = "sync.went_back";

/** The type of the refusal for a business whose file the server cannot find or read. */
export const BOOKS_LOST = "storage.missing";
