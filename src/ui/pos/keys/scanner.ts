/** A scanner types faster than anyone can; a longer pause starts a new code. */
const LONGEST_PAUSE_MS = 80;

export interface Scan<State> {
  code: string;
  /** What was given along with the code's first key. */
  before: State;
}

/** Gathers key presses into codes, and answers one when Enter ends it. */
export function createScanReader<State>() {
  let scan: Scan<State> | null = null;
  let lastPress = 0;
  return ({ key, timeStamp }: { key: string; timeStamp: number }, state: State): Scan<State> | null => {
    if (timeStamp - lastPress > LONGEST_PAUSE_MS) scan = null;
    lastPress = timeStamp;
    if (key.length === 1) scan = { before: state, ...scan, code: `${scan?.code ?? ""}${key}` };
    if (key.length === 1 || key === "Shift" || key === "CapsLock") return null;
    const ended = key === "Enter" ? scan : null;
    scan = null;
    return ended;
  };
}
