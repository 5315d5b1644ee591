/*
 * Draws the edit button and the menu of a lead's dialog and carries out what is chosen. Edit and
 * convert first ask the dialog's guards about unsaved work, and delete asks for a confirmation; a
 * refusal ends the step there. The menu's actions go through `run`, and `busy` shows on the menu
 * button. Staff get the edit button without the menu.
 */
import { ActionIcon, Menu } from "@mantine/core";
import { IconDotsVertical, IconPencil } from "@tabler/icons-react";
import { use } from "react";
import type { LeadGraph } from "#shared/records/index.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { askToLeave, DialogGuards } from "#ui/core/routing/unsavedWork.ts";
import { selectIsStaff, selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { openLeadForm } from "../LeadDialog.tsx";
import { convertLead, deleteLead } from "../store.ts";

export function LeadActions({ lead, onDone }: { lead: LeadGraph; onDone(): void }) {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);
  const mayMakeParties = useAppSelector(selectMayAccess)({ right: "parties" });
  const guards = use(DialogGuards);
  const { busy, run } = useBusy();
  const isConverted = lead.lead_status === "converted";

  async function edit() {
    // The button is shown for a converted lead too, and the click gives the reason.
    if (isConverted) throw new Error("This lead is already converted to a party, cannot be edited.");
    if (!(await askToLeave(guards))) return;
    // The details close before the form opens, so the two do not lie on top of each other.
    onDone();
    void openLeadForm(lead);
  }

  async function convert() {
    if (!(await askToLeave(guards))) return;
    // `finally` closes the dialog even if the conversion fails. The error still goes on to `run`,
    // and the success notice is skipped.
    await dispatch(convertLead(lead)).unwrap().finally(onDone);
    notify.success("Party converted Successfully");
  }

  async function remove() {
    if (!(await confirmDelete())) return;
    // A failed deletion throws here, before `onDone`, so the dialog stays open.
    await dispatch(deleteLead(lead.id)).unwrap();
    notify.success("Lead deleted successfully");
    onDone();
  }

  return (
    <>
      <ToolButton label="Edit" icon={IconPencil} onClick={edit} />
      {!isStaff && (
        <Menu position="bottom-end">
          <Menu.Target>
            <ActionIcon aria-label={translate("Actions")} loading={busy}>
              <IconDotsVertical size={17} />
            </ActionIcon>
          </Menu.Target>
          <Menu.Dropdown>
            {mayMakeParties && !isConverted && (
              <Menu.Item onClick={() => run(convert)}>{translate("Convert to Party")}</Menu.Item>
            )}
            <Menu.Item color="red" onClick={() => run(remove)}>
              {translate("Delete")}
            </Menu.Item>
          </Menu.Dropdown>
        </Menu>
      )}
    </>
  );
}
