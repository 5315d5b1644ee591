/*
 * Ties the shared party field to one bill: which kind of party it seeks, how a choice reaches the
 * bill and where the focus goes next.
 */
import { usePartyField } from "#ui/parties/index.ts";
import { familyOf } from "../../families.ts";
import { setParty, withPresentParty } from "../../sale/header.ts";
import { focusFreeLine } from "../focus.ts";
import type { BillEditor } from "../useBillEditor.ts";

/** The party field of a bill. */
export function usePartyChoice({ bill, change }: BillEditor) {
  const { pickerProps, edit } = usePartyField({
    type: familyOf(bill.type).side === "sales" ? "customer" : "supplier",
    // Only an edited party takes the first way; a new choice, or none, goes to setParty.
    onChange: (party, isEdited) =>
      change((held, rules) =>
        party && isEdited ? withPresentParty(held, party, rules) : setParty(held, party, rules),
      ),
    moveOn: () => focusFreeLine(change),
  });
  // Does nothing while the bill's party has no id.
  return { pickerProps, edit: (tab: "general" | "address") => bill.party?.id && edit(bill.party.id, tab) };
}
