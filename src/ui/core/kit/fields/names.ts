/** A figure of a name, with what tells it from others of the same value. */
export interface Figure {
  /** 1 1/2 and 1.50 are 1.5. */
  value: number;
  digits: string;
  unit: string;
  /** The unit as it was written. It may also begin a word, as in "shirt 40 w". */
  letters: string;
  /** Where it stands, with its unit. */
  from: number;
  to: number;
  /** What stands ahead of it: its sign, or what joins it to the last figure. */
  joint: string;
  /** The letters beside it, and whether they belong to it like those of M8 and 13C. */
  ahead: string;
  isAheadGlued: boolean;
  behind: string;
  isBehindGlued: boolean;
  /** What is read as a mixed number or a fraction may also be two figures, as in 1x3/4 and 3/32 GB. */
  parts?: readonly Figure[];
}

/** Of a class in a pattern. */
export const LETTER = "a-z\\u00df-\\u1fff";
export const isLetter = (code: number) => (code > 96 && code < 123) || (code > 0xde && code < 0x2000);

const spellingsOfUnits = {
  g: "g gm gms gr gram grams ग्राम கிராம்",
  kg: "kg kgs kilo kilos किलो கிலோ",
  ml: "ml mls मिलि மிலி",
  l: "l lt ltr ltrs litre litres liter liters लिटर லிட்டர்",
  // Wires are sold by the square millimetre, and asked for by the millimetre.
  mm: "mm sqmm",
  cm: "cm cms",
  m: "m mtr mtrs meter meters metre metres",
  inch: "inch in inches \" '' ”",
  ft: "ft feet '",
  t: "t ton tons",
  w: "w watt watts",
  a: "a amp amps",
  ah: "ah",
  v: "v volt volts",
  hp: "hp",
  gb: "gb",
  mg: "mg",
  mcg: "mcg",
  rs: "rs /- rupees",
  pc: "pc pcs piece pieces nos पिस bag bags box boxes packet packets dozen दर्जन पेटि",
};
const units = new Map(
  Object.entries(spellingsOfUnits).flatMap(([unit, all]) =>
    all.split(" ").map((spelling) => [spelling, unit] as const),
  ),
);
/** Pieces are counted, whatever they are called. */
const COUNT = "pc";
/** Behind a blank, other letters are words, as in "helmet 2 m". */
const UNIT_APART = /^(?:[lgtw]|..+|["”'])$/u;

/** Whether a text has any of what follows. Most have not. */
const ODD = /[^ -~]|\*| and |half |sq|no[ .\d]|\.\d+\.|[a-z]\+/;
const spellings: [RegExp, string][] = [
  [/[−–]/g, "-"],
  [/[″“]/g, "”"],
  [/[’′]/g, "'"],
  // Of the signs of Hindi, people leave out dots and lengthen or shorten vowels.
  [/\u093c/g, ""],
  [/\u0901|[ङञणनम]\u094d(?=[क-म])/g, "\u0902"],
  [/\u0949/g, "\u093e"],
  [/\u0940/g, "\u093f"],
  [/\u0942/g, "\u0941"],
  [/(\d ?)[*×](?= ?\d)/g, "$1x"],
  [/\.(?=\d+\.\d)|(?<=\d\.\d+)\.(?=\d)/g, "-"],
  [/(?<=[a-z])\+(?!\d)/g, " plus"],
  [/ and /g, " & "],
  [/(?:half|आधा) (?=k(?:g|ilo)|l(?:i?t|\b)|किलो|लिटर)/g, "1/2 "],
  [/पाव (?=किलो)/g, "1/4 "],
  [/sq\.? ?mm/g, "sqmm"],
  [/\bno[. ]*(?=\d)/g, "no "],
];

const FIGURE = /(?:(\d+)[ .-])?(?<!\d[/.])(\d+)\/(2|4|8|16|32)(?![\d.])|\d*\.\d+|\d+/g;
const AHEAD = new RegExp(`([${LETTER}]+)([ .-]?)$`);
const BEHIND = new RegExp(`^([ -]?)([${LETTER}]+|["”']+|/-)(\\d?)`);
/** 8x4, 8 x 4 and 8 x4, but not the X of XL and A3x. */
const TIMES = /^(?: ?x| x )(?=[\d.])/;
const WORDS = new RegExp(`[${LETTER}]+`, "g");

/** Cuts the figures out of a text, each with its unit. */
function cutFigures(text: string) {
  const figures: Figure[] = [];
  let rest = "";
  let last = 0;
  for (const { index, 0: digits, 1: whole, 2: over, 3: under } of text.matchAll(FIGURE)) {
    const between = text.slice(last, index);
    const next = text.slice(index + digits.length);
    const isTimes = last > 0 && TIMES.test(text.slice(last));
    const [, ahead = "", apart] = (!isTimes && AHEAD.exec(between)) || [];
    const [, gap = "", letters = "", digit] = (!TIMES.test(next) && BEHIND.exec(next)) || [];
    const unit = (!digit && (!gap || UNIT_APART.test(letters)) && units.get(letters)) || "";
    const to = index + digits.length + (unit ? gap.length + letters.length : 0);
    const figure = {
      digits,
      unit: unit === COUNT ? "" : unit,
      letters: unit ? letters : "",
      from: index,
      to,
      ahead,
      isAheadGlued: apart === "",
      behind: unit ? "" : letters,
      isBehindGlued: !unit && letters !== "" && gap === "",
      joint: isTimes ? "x" : text.charAt(index - 1),
    };
    if (under) {
      const fraction = Number(over) / Number(under);
      const two = whole ? [Number(whole), fraction] : [Number(over), Number(under)];
      const joints = whole ? ["", ""] : ["", "/"];
      const parts = two.map((value, place) => ({
        ...figure,
        value,
        digits: String(value),
        joint: joints[place] ?? "",
      }));
      figures.push({ ...figure, value: Number(whole ?? 0) + fraction, parts });
    } else figures.push({ ...figure, value: Number(digits) });
    rest += isTimes ? " " : `${between} `;
    last = to;
  }
  return { figures, words: (rest + text.slice(last)).match(WORDS) ?? [] };
}

/** A text as people read it: words and sizes. Each part is read when it is first asked for. */
export class Name {
  /** What is written in several ways is the same here. */
  readonly text: string;
  #squeezed: string | undefined;
  #read: ReturnType<typeof cutFigures> | undefined;

  /** Takes a text as `searchKey` gives it. */
  constructor(key: string) {
    this.text = ODD.test(key) ? spellings.reduce((held, [odd, plain]) => held.replace(odd, plain), key) : key;
  }

  /** Without what stands between the letters and digits. */
  get squeezed(): string {
    this.#squeezed ??= this.text.replace(/[^a-z0-9\u00df-\u1fff]+/g, "");
    return this.#squeezed;
  }

  get figures(): readonly Figure[] {
    this.#read ??= cutFigures(this.text);
    return this.#read.figures;
  }

  /** Those that belong to no figure. */
  get words(): readonly string[] {
    this.#read ??= cutFigures(this.text);
    return this.#read.words;
  }
}

const names = new Map<string, Name>();

/** The same for a record's name, which is read once, and not again whenever its list is renewed. */
export function nameOf(key: string): Name {
  const held = names.get(key);
  if (held) return held;
  const name = new Name(key);
  names.set(key, name);
  return name;
}
