import { translate } from "#ui/i18n/index.ts";
import classes from "./AddedGst.module.css";
import type { PricedLine } from "./bill.ts";

/** Below a price that was typed over one with GST. */
export const AddedGst = ({ line: { addsGst, tax_rate } }: { line: PricedLine }) =>
  addsGst && tax_rate > 0 && <span className={classes.note}>{translate("+ GST")}</span>;
