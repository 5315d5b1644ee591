import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { announceCreated, announceUpdated, loadParty, openPartyDialog, type PartyChoice } from "#ui/parties/index.ts";
import { familyOf } from "../../families.ts";
import { type BillParty, isFilled } from "../../sale/bill.ts";
import { setParty } from "../../sale/header.ts";
import { focusField, itemField } from "../focus.ts";
import type { BillEditor } from "../useBillEditor.ts";

/** The ways in which a party gets onto the bill: picked, created, or edited. */
export function usePartyChoice({ bill, change }: BillEditor) {
  const dispatch = useAppDispatch();
  const { run } = useBusy();
  const take = (party: BillParty | null) => change((held, rules) => setParty(held, party, rules));
  const load = (id: number) => dispatch(loadParty(id)).unwrap();

  function moveOn() {
    const free = bill.lines.find((line) => !isFilled(line));
    if (free) focusField(itemField(free.key));
  }

  function choose(choice: PartyChoice | null) {
    if (!choice) return take(null);
    moveOn();
    void run(async () => take(await load(choice.id)));
  }

  const create = (autoFill: string) =>
    run(async () => {
      const created = await openPartyDialog({
        autoFill,
        type: familyOf(bill.type).side === "sales" ? "customer" : "supplier",
      });
      if (!created) return;
      take(created);
      announceCreated(created);
      moveOn();
    });

  const edit = (tab: "general" | "address") =>
    run(async () => {
      if (!bill.party?.id) return;
      const saved = await openPartyDialog({
        party: await load(bill.party.id),
        tab,
        savesWithAddress: tab === "address",
      });
      if (saved) take(saved);
      announceUpdated(saved);
    });

  return { choose, create, edit };
}
