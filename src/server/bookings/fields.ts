import { z } from "zod";
import { isFlagOn } from "#shared/flags.ts";
import { toFixed2 } from "#shared/money.ts";
import { Refusal } from "../frame/refusal.ts";

const HIGHEST_PRICE = 1e9;

/** A number, or the text that a form holds for it. An empty text is not 0. */
export const numberField = z.union([z.number(), z.string().trim().min(1).transform(Number)]).pipe(z.number());

export const priceField = numberField.pipe(z.number().min(0).max(HIGHEST_PRICE)).transform(toFixed2);

export const flagField = z.unknown().transform(isFlagOn).default(false);

/** The request is sound, but what is stored stands in its way. */
export const conflict = (message: string) => new Refusal(409, "conflict", message);

export const invalid = (message: string) => new Refusal(422, "validation", message);
