import { ToWords } from "to-words/en-IN";
import { type Amount, toFixed2 } from "../values/money.ts";

const converter = new ToWords();

/** 1250.5 reads "One Thousand Two Hundred Fifty Point Five". */
export function numberInWords(amount: Amount): string {
  return converter.convert(toFixed2(amount));
}

/** 1250.5 reads "One Thousand Two Hundred Fifty Rupees And Fifty Paise Only". */
export function currencyInWords(amount: Amount): string {
  return converter.convert(toFixed2(amount), { currency: true });
}
