/** An HSN or SAC code as it is printed. Codes of goods are stored as integers and have an even length, so 401 is 0401. */
export function formatHsn(code: number | string | null | undefined): string {
  const text = String(code ?? "").trim();
  return /^(?!99)\d+$/.test(text) && text.length % 2 === 1 ? `0${text}` : text;
}

/** Whether a line has a real code: the forms store 0, "00" or "-" for none. */
export function hasHsn(code: number | string | null | undefined): boolean {
  return !["", "00", "-"].includes(formatHsn(code));
}

/** The longest code that a form takes. */
export const MOST_HSN_DIGITS = 9;

/** The service code for the use of a fitness club. */
export const FITNESS_SAC = 999723;

interface Coded {
  type?: string | null;
  hsn?: number | string | null;
}

/** What is sold in a package has the club's service code unless it is goods or holds another. */
export const packageHsn = ({ type, hsn }: Coded) => (type === "goods" || hasHsn(hsn) ? hsn : FITNESS_SAC);
