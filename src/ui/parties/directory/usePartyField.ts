import { useRef, useState } from "react";
import { errorMessage } from "#shared/errors.ts";
import type { PartyGraph, PartyType } from "#shared/records/index.ts";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { announceCreated, announceUpdated, openPartyDialog } from "../editor/openPartyDialog.tsx";
import type { PartyChoice } from "./PartyPicker.tsx";
import { loadParty } from "./store.ts";

interface PartyFieldOptions {
  /** The type of a party that is created from the field. */
  type: PartyType;
  /** An edited party is the one that the form holds already. */
  onChange(party: PartyGraph | null, isEdited?: boolean): void;
  /** Takes the focus to the next field. */
  moveOn(): void;
}

/** The ways in which a whole party gets onto a form: picked or created in a `PartyPicker`, or edited. */
export function usePartyField({ type, onChange, moveOn }: PartyFieldOptions) {
  const dispatch = useAppDispatch();
  const { run } = useBusy();
  const load = (id: number) => dispatch(loadParty(id)).unwrap();

  const newest = useRef<PartyChoice>(null);
  const [isReading, setReading] = useState(false);

  function take(party: PartyGraph | null) {
    newest.current = null;
    setReading(false);
    onChange(party);
  }

  /** The newest choice counts, whichever party is read first. One that cannot be read leaves the field empty. */
  async function choose(choice: PartyChoice | null) {
    if (!choice) return take(null);
    newest.current = choice;
    setReading(true);
    moveOn();
    const party = await load(choice.id).catch((error) => void notify.error(errorMessage(error)));
    if (newest.current === choice) take(party ?? null);
  }

  const create = (autoFill: string) =>
    run(async () => {
      const created = await openPartyDialog({ autoFill, type });
      if (!created) return;
      take(created);
      announceCreated(created);
      moveOn();
    });

  const edit = (id: number, tab: "general" | "address" = "general") =>
    run(async () => {
      const saved = await openPartyDialog({ party: await load(id), tab, savesWithAddress: tab === "address" });
      if (saved) onChange(saved, true);
      announceUpdated(saved);
    });

  const label = (typed: string) => (typed ? `${translate("Add")} "${typed}"` : translate("Create Party"));
  // Until the party is read the form holds the one before, which must not be saved in its place.
  const refusal = refusing(isReading ? translate("Please wait…") : null);
  return { pickerProps: { ...refusal, onChange: choose, moveOn, action: { label, run: create } }, edit };
}
