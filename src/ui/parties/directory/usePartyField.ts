import type { PartyGraph, PartyType } from "#shared/records/index.ts";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { announceCreated, announceUpdated, openPartyDialog } from "../editor/openPartyDialog.tsx";
import type { PartyChoice } from "./PartyPicker.tsx";
import { loadParty } from "./store.ts";

interface PartyFieldOptions {
  /** The type of a party that is created from the field. */
  type: PartyType;
  onChange(party: PartyGraph | null): void;
  /** Takes the focus to the next field. */
  moveOn(): void;
}

/** The ways in which a whole party gets onto a form: picked or created in a `PartyPicker`, or edited. */
export function usePartyField({ type, onChange, moveOn }: PartyFieldOptions) {
  const dispatch = useAppDispatch();
  const { run } = useBusy();
  const load = (id: number) => dispatch(loadParty(id)).unwrap();

  function choose(choice: PartyChoice | null) {
    if (!choice) return onChange(null);
    moveOn();
    void run(async () => onChange(await load(choice.id)));
  }

  const create = (autoFill: string) =>
    run(async () => {
      const created = await openPartyDialog({ autoFill, type });
      if (!created) return;
      onChange(created);
      announceCreated(created);
      moveOn();
    });

  const edit = (id: number, tab: "general" | "address" = "general") =>
    run(async () => {
      const saved = await openPartyDialog({ party: await load(id), tab, savesWithAddress: tab === "address" });
      if (saved) onChange(saved);
      announceUpdated(saved);
    });

  const label = (typed: string) => (typed ? `${translate("Add")} "${typed}"` : translate("Create Party"));
  return { pickerProps: { onChange: choose, action: { label, run: create } }, edit };
}
