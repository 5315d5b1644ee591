/*
 * Opens a stored membership, found by the id in the route, in the shared sale form. The membership
 * as it was loaded stays at hand until Save, where it goes along with the edited sale so that the
 * two can be compared.
 */
import { Alert } from "@mantine/core";
import { useParams } from "react-router";
import type { SubscriptionWithBills } from "#shared/records/index.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { RecordToEdit } from "#ui/core/kit/page/formPages.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { shownMembership } from "../list/store.ts";
import { saveEditedMembership } from "./actions.ts";
import { SaleForm } from "./form/SaleForm.tsx";
import { useSaleEditor } from "./form/useSaleEditor.ts";
import { saleToEdit } from "./storedSale.ts";

function EditForm({ membership }: { membership: SubscriptionWithBills }) {
  const dispatch = useAppDispatch();
  const editor = useSaleEditor((rules) => saleToEdit(membership, rules));
  const { sale } = editor;

  async function save() {
    // A number that was cleared falls back to the one it had, so an edit neither blanks it nor
    // takes a new one.
    const subscription_number = sale.subscription_number.trim() || membership.subscription_number;
    if (!(await dispatch(saveEditedMembership(membership, { ...sale, subscription_number }, editor.rules)))) return;
    notify.success("Subscription updated successfully");
    return true;
  }

  return (
    <SaleForm title="Edit Membership" editor={editor} failure="Unable to update subscription" onSave={save}>
      <Alert role="note" py="xs" flex="none">
        {translate("Changes take effect with the next renewal. Bills already issued stay as they are.")}
      </Alert>
    </SaleForm>
  );
}

export default function EditMembershipPage() {
  const id = Number(useParams().id);
  // The key remounts the form when the id changes, so nothing typed for one membership is carried
  // over to the next.
  return (
    <RecordToEdit key={id} title="Edit Membership" query={useQuery(shownMembership, id)}>
      {(membership) => <EditForm membership={membership} />}
    </RecordToEdit>
  );
}
