import type { Figure } from "./names.ts";

/** How a part of what was typed fits a name. The least is best. */
export const WHOLE = 0;
export const CODED = 1;
export const BEGUN = 2;
export const APART = 3;
export const WITHIN = 4;
export const NOT = 5;

const isEqual = (a: number, b: number) => Math.abs(a - b) < 1e-6;

/** In grams or millilitres. */
function inSmallUnit({ unit, value }: Figure) {
  const small = { kg: "g", l: "ml" }[unit];
  return small ? { unit: small, value: value * 1000 } : { unit, value };
}

/** 500 g is also typed as 1/2 kg, 500 or 1/2. */
function isSameSize(typed: Figure, own: Figure): boolean {
  if (isEqual(typed.value, own.value) && (!typed.unit || !own.unit || typed.unit === own.unit)) return true;
  const [wanted, amount] = [inSmallUnit(typed), inSmallUnit(own)];
  if (typed.unit) return wanted.unit === amount.unit && isEqual(wanted.value, amount.value);
  return /^(?:g|ml)$/.test(amount.unit) && [1, 1000].some((factor) => isEqual(typed.value * factor, amount.value));
}

/** Whether two figures are of one kind, such as 2 kg and 500 g. */
export const shareUnit = (one: Figure, other: Figure) =>
  one.unit !== "" && inSmallUnit(one).unit === inSmallUnit(other).unit;

const isSign = (joint: string) => joint === "+" || joint === "-";

/** Letters that belong to a figure may be left out, as in "nut 8" for M8. But "b 60" is not A60, and 8 mm hardly an 8. */
function fitOfFigure(typed: Figure, own: Figure): number {
  if (!isSameSize(typed, own) || (isSign(typed.joint) && isSign(own.joint) && typed.joint !== own.joint)) return NOT;
  const isOther = typed.ahead !== own.ahead;
  if (isOther && typed.ahead.length === 1 && (typed.isAheadGlued || own.isAheadGlued)) return NOT;
  const isLettered = (isOther && own.isAheadGlued) || (own.isBehindGlued && own.behind !== typed.behind);
  return typed.unit && !own.unit ? APART : isLettered ? BEGUN : WHOLE;
}

/** 90/100 and 8x4 stand side by side, the first in this order. */
const isInPlace = ({ joint }: Figure, step: number) =>
  joint === "/" ? step === 1 : joint === "x" ? Math.abs(step) === 1 : true;

function place(typed: readonly Figure[], own: readonly Figure[], needsUnits: boolean) {
  const free = new Set(own);
  const surplus: Figure[] = [];
  let fit = WHOLE;
  let last = -1;
  for (const figure of typed) {
    // 4 mm is not the 4 of "19 mm 8x4".
    const needsUnit = figure.unit && (needsUnits || own.some(({ unit }) => unit === figure.unit));
    let found = -1;
    let least = NOT;
    for (const [at, one] of own.entries()) {
      if (!free.has(one) || (needsUnit && !one.unit)) continue;
      if (last >= 0 && !isInPlace(figure, at - last)) continue;
      const its = fitOfFigure(figure, one);
      if (its < least) [found, least] = [at, its];
    }
    const taken = own[found];
    if (taken) {
      free.delete(taken);
      last = found;
      fit = Math.max(fit, least);
    } else surplus.push(figure);
  }
  return { fit, surplus, free: [...free] };
}

/** Finds each typed figure one of the name's, and answers how well they fit and what is left of both. */
export function placeFigures(typed: readonly Figure[], own: readonly Figure[], needsUnits = false) {
  const placed = place(typed, own, needsUnits);
  if (!placed.surplus.some(({ parts }) => parts)) return placed;
  const apart = place(
    typed.flatMap((figure) => figure.parts ?? figure),
    own,
    needsUnits,
  );
  return apart.surplus.length < placed.surplus.length ? apart : placed;
}

/** "tablet 4" may be Tablet 40. But 6 is not 63, 100 not 1000, 1 not 10 kg, and "1 no" not No 10. */
export const lacksZeros = (typed: Figure, own: Figure) =>
  !typed.unit &&
  !own.unit &&
  !typed.isAheadGlued &&
  typed.behind !== "no" &&
  /[1-9]$/.test(typed.digits) &&
  own.digits.startsWith(typed.digits) &&
  /^0+$/.test(own.digits.slice(typed.digits.length));

/** Whether a figure begins another one, which may be what is being typed. */
export const beginsFigure = ({ digits }: Figure, own: Figure) =>
  own.digits.startsWith(digits) && !own.parts && (digits.includes(".") || !own.digits.includes("."));
