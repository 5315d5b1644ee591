/** The zeros of Devanagari, Bengali, Gurmukhi, Gujarati, Odia, Tamil, Telugu, Kannada, Malayalam, Urdu, Santali and Meitei. */
const zeros = "०০੦૦୦௦౦೦൦۰᱐꯰";

const digits = new Map(
  [...zeros].flatMap((zero) =>
    Array.from({ length: 10 }, (_, digit) => [String.fromCharCode(zero.charCodeAt(0) + digit), String(digit)]),
  ),
);
// The sign for ten lies on the key of 0 of some Tamil keyboards.
digits.set("௰", "0");

const DIGIT = new RegExp(`[${[...digits.keys()].join("")}]`, "g");
const INVISIBLE = /\p{Default_Ignorable_Code_Point}/gu;
const BLANKS = /\s{2,}|[^\S ]/g;

// A whole catalogue is read at a start, and most of its texts are plain or only to be composed.
const NOT_PLAIN = /[^ -~]| {2}/;
const NOT_CLEAR = new RegExp([DIGIT, INVISIBLE, BLANKS].map(({ source }) => source).join("|"), "u");

/**
 * What a text says, however its keyboard has written it: letters composed, without invisible characters, a run of blanks
 * as one, and the digits of any Indian script as 0 to 9. To be compared and read; a name is stored with its joiners.
 */
export function readText(text: string): string {
  if (!NOT_PLAIN.test(text)) return text;
  const composed = text.normalize();
  if (!NOT_CLEAR.test(composed)) return composed;
  return composed
    .replace(INVISIBLE, "")
    .replace(BLANKS, " ")
    .replace(DIGIT, (digit) => digits.get(digit) ?? digit)
    .normalize();
}
