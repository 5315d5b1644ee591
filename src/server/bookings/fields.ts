import { z } from "zod";
import { toFixed2 } from "#shared/values/money.ts";
import { numberField } from "../frame/fields.ts";

const HIGHEST_PRICE = 1e9;

/** In whole paise. An empty text is no price of 0. */
export const priceField = z
  .preprocess((price) => (price === "" ? undefined : price), numberField)
  .pipe(z.number().min(0).max(HIGHEST_PRICE))
  .transform(toFixed2);
