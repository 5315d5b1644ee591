/** A scanner types faster than anyone can; a longer pause starts a new code. */
const LONGEST_PAUSE_MS = 80;

/** Gathers key presses into codes. It answers the code when Enter ends one, else the empty text. */
export function createScanReader(): (press: { key: string; timeStamp: number }) => string {
  let buffer = "";
  let lastPress = 0;
  return ({ key, timeStamp }) => {
    if (timeStamp - lastPress > LONGEST_PAUSE_MS) buffer = "";
    lastPress = timeStamp;
    if (key.length === 1) buffer += key;
    if (key !== "Enter") return "";
    const code = buffer;
    buffer = "";
    return code;
  };
}
