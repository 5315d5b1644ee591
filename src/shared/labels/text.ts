type Measure = (text: string) => number;

const segmenter = new Intl.Segmenter();

/** A letter stays with its vowel signs. */
const lettersOf = (text: string) => Array.from(segmenter.segment(text), ({ segment }) => segment);

/** Breaks a text between words, and inside a word only when that is wider than a line. */
export function wrapTextToWidth(text: string, maxWidth: number, measure: Measure): string[] {
  const lines: string[] = [];
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const joined = `${lines.at(-1)} ${word}`;
    if (lines.length > 0 && measure(joined) <= maxWidth) lines[lines.length - 1] = joined;
    else lines.push(...breakWord(word, maxWidth, measure));
  }
  return lines;
}

function breakWord(word: string, maxWidth: number, measure: Measure): string[] {
  if (measure(word) <= maxWidth) return [word];
  const lines: string[] = [];
  let line = "";
  for (const letter of lettersOf(word)) {
    if (line && measure(line + letter) > maxWidth) {
      lines.push(line);
      line = "";
    }
    line += letter;
  }
  return [...lines, line];
}

/** The text, or as much of it as fits before "...". */
export function fitTextToWidth(text: string, maxWidth: number, measure: Measure): string {
  const whole = text || "-";
  if (measure(whole) <= maxWidth) return whole;
  const letters = lettersOf(whole);
  while (letters.length > 1 && measure(`${letters.join("")}...`) > maxWidth) letters.pop();
  return `${letters.join("")}...`;
}
