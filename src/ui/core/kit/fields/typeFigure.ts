import type { InputEvent } from "react";

/** The letters that were typed last. */
let letters = "";

/** Whether a key says nothing of an amount: a letter, or the point of "Rs.", which would become the decimal one. */
export function isNoFigure(key: string): boolean {
  const isLetter = /^[\p{L}\p{M}]+$/u.test(key);
  const isOfRupees = key === "." && /^(rs|रु|ரூ)$/i.test(letters);
  letters = isLetter ? letters + key : "";
  return isLetter || isOfRupees;
}

export function typeFigure(event: InputEvent): void {
  if (isNoFigure(event.data)) event.preventDefault();
}
