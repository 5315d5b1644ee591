/*
 * Lays out the fields, the cart and the footer around one editor, and ties saving, leaving and the
 * keys to the page. The sale lives in the editor; the form itself only remembers whether a save
 * was tried. The page's save checks the required fields first and calls the caller's onSave only
 * when none is missing.
 */
import { Paper, SimpleGrid } from "@mantine/core";
import { useHotkeys } from "@mantine/hooks";
import { type ReactNode, useState } from "react";
import { confirmDiscard, confirmLeave } from "#ui/core/kit/dialogs/confirm.tsx";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { FormActions, useFormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useCollapsedSidebar } from "#ui/core/kit/page/useCollapsedSidebar.ts";
import { useFormKeys } from "#ui/core/kit/page/useFormKeys.ts";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { focusField, NumberField, PARTY_FIELD } from "#ui/vouchers/index.ts";
import { missingFields } from "../payload.ts";
import { hasContent } from "../sale.ts";
import { PackageField, PartyField, StartDateField, TrainerField, useWayBack } from "./headerFields.tsx";
import { MemberField } from "./MemberField.tsx";
import { SaleCart } from "./SaleCart.tsx";
import { SaleFooter } from "./SaleFooter.tsx";
import type { SaleEditor } from "./useSaleEditor.ts";

interface SaleFormProps {
  title: string;
  editor: SaleEditor;
  /** A new membership holds back whoever leaves. An edit asks only at Escape. */
  isNew?: boolean;
  /** Runs once the required fields are filled, and answers as for any form. What it throws is shown, else `failure`. */
  onSave(): Promise<string | true | undefined>;
  failure?: string;
  /** Stands above the fields. */
  children?: ReactNode;
}

/** The one form on which a membership is sold and edited. */
export function SaleForm({ title, editor, isNew = false, failure, onSave, children }: SaleFormProps) {
  const { sale, set } = editor;
  const [wasTried, setTried] = useState(false);
  // Worked out anew in each render, so a message goes as soon as its field is filled.
  const missing = missingFields(sale);
  // Messages wait for the first try to save, so that a form just opened does not complain about
  // fields nobody has reached yet.
  const errorOf = (field: keyof typeof missing) => wasTried && missing[field] && translate(missing[field].message);

  const page = useFormPage({
    isDirty: isNew && hasContent(sale),
    ask: confirmLeave,
    exit: "/subscription/index",
    onFailure: (reason) => notify.error(reason || failure),
    async onSave() {
      // Marked before the check, as a save that stops at a missing field is the very one that has
      // to bring up the messages. It then answers undefined, just as when the user turns back.
      setTried(true);
      return Object.values(missingFields(sale)).some(Boolean) ? undefined : onSave();
    },
  });

  useCollapsedSidebar();
  useWayBack();
  useFormKeys({
    onSave: page.save,
    // Nothing happens while the page is busy. An edit is never dirty to the page, so it has to ask
    // here, and does so whether or not something was changed. A new sale skips this, having given
    // the page its own question to ask.
    onCancel: async () => page.busy || ((isNew || (await confirmDiscard())) && page.cancel()),
  });
  // Physical keys go by the place on the keyboard, so the shortcut stays put in other layouts. It
  // is left alone under an open dialog, where the focus would land in the form behind. By default
  // the hook also ignores keys typed into inputs, so a capital Y can still be written.
  useHotkeys([["shift+Y", () => isDialogOpen() || focusField(PARTY_FIELD), { usePhysicalKeys: true }]]);

  // The cart and the footer wait for a package, because the items that a row offers are looked up
  // in it.
  return (
    <Page title={title} actions={<FormActions page={page} />}>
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
