import { Button, Paper, SimpleGrid } from "@mantine/core";
import { useHotkeys } from "@mantine/hooks";
import { type ReactNode, useState } from "react";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useCollapsedSidebar } from "#ui/core/kit/page/useCollapsedSidebar.ts";
import { useFormKeys } from "#ui/core/kit/page/useFormKeys.ts";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { translate } from "#ui/i18n/index.ts";
import { focusField, NumberField, PARTY_FIELD } from "#ui/vouchers/index.ts";
import { missingFields } from "../payload.ts";
import { PackageField, PartyField, StartDateField, TrainerField } from "./headerFields.tsx";
import { MemberField } from "./MemberField.tsx";
import { SaleCart } from "./SaleCart.tsx";
import { SaleFooter } from "./SaleFooter.tsx";
import type { SaleEditor } from "./useSaleEditor.ts";

interface SaleFormProps {
  title: string;
  editor: SaleEditor;
  /** Runs once the required fields are filled, never twice at once. What it throws is shown, else `failure`. */
  onSave(): unknown;
  failure?: string;
  onCancel(): unknown;
  onEscape(): unknown;
  /** Stands above the fields. */
  children?: ReactNode;
}

/** The one form on which a membership is sold and edited. */
export function SaleForm({ title, editor, failure, onSave, onCancel, onEscape, children }: SaleFormProps) {
  const { sale, set } = editor;
  const { busy, run } = useBusy((reason) => notify.error(reason || failure));
  const [wasTried, setTried] = useState(false);
  const missing = missingFields(sale);
  const errorOf = (field: keyof typeof missing) => wasTried && missing[field] && translate(missing[field].message);

  function save() {
    setTried(true);
    if (Object.values(missing).some(Boolean)) return;
    void run(() => {
      requireTakenTexts();
      return onSave();
    });
  }

  useCollapsedSidebar();
  useFormKeys({ onSave: save, onCancel: () => busy || onEscape() });
  useHotkeys([["shift+Y", () => isDialogOpen() || focusField(PARTY_FIELD)]]);

  const actions = (
    <>
      <Button variant="default" disabled={busy} onClick={onCancel}>
        {translate("Cancel")}
      </Button>
      <Button loading={busy} onClick={save}>
        {translate("Save")}
      </Button>
    </>
  );

  return (
    <Page title={title} actions={actions}>
      {children}
      <Paper withBorder px="md" py="sm">
        <SimpleGrid cols={3} spacing="xl" verticalSpacing="sm">
          <PartyField editor={editor} error={errorOf("party")} />
          <MemberField editor={editor} />
          <TrainerField editor={editor} />
          <PackageField editor={editor} error={errorOf("product_id")} />
          <NumberField
            title="Subscription Number"
            value={sale.subscription_number}
            onChange={(subscription_number) => set({ subscription_number })}
          />
          <StartDateField editor={editor} error={errorOf("start_date")} />
        </SimpleGrid>
      </Paper>
      {sale.product_id ? (
        <>
          <SaleCart editor={editor} />
          <SaleFooter editor={editor} />
        </>
      ) : (
        <Paper withBorder flex={1} display="flex">
          <EmptyState message="pleaseSelectPackageFirst" />
        </Paper>
      )}
    </Page>
  );
}
