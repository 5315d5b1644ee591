/*
 * Builds the edit behind a minus tap, counting from the bill the edit receives and not from a
 * quantity the caller saw.
 */
import { changeLine, removeLine } from "#ui/vouchers/index.ts";
import { editBill } from "../engine/actions.ts";

/** The last unit takes its line along. */
export const takeOneOff = (key: number) =>
  editBill((bill, rules) => {
    // A key that is not on the bill counts as 0, which gives -1 and so goes to removeLine.
    const quantity = (bill.lines.find((line) => line.key === key)?.quantity ?? 0) - 1;
    return quantity > 0 ? changeLine(bill, key, { quantity }, rules) : removeLine(bill, key);
  });
