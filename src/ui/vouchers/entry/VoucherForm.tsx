/*
 * Lays out the form of a voucher, from the header blocks through the cart to the texts and totals.
 * The blocks read and change the bill through the one `editor` they are given, while saving and
 * leaving belong to the `page` that the caller built. The form keeps no state of its own. Whether
 * the bill is already stored decides what Escape does, and the keyboard shortcuts are wired here,
 * next to the fields they lead to.
 */
import { Alert, Anchor, Box, Paper, Stack } from "@mantine/core";
import { useHotkeys } from "@mantine/hooks";
import type { ReactNode } from "react";
import { Link } from "react-router";
import { isWalkIn } from "#shared/records/parties.ts";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { FormActions, type FormPage } from "#ui/core/kit/page/formPages.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { useCollapsedSidebar } from "#ui/core/kit/page/useCollapsedSidebar.ts";
import { useFormKeys } from "#ui/core/kit/page/useFormKeys.ts";
import { translate } from "#ui/i18n/index.ts";
import { isFree } from "../sale/bill.ts";
import { Cart } from "./cart/Cart.tsx";
import { focusField, itemField, PARTY_FIELD, useWayThroughForm } from "./focus.ts";
import { AuthorizedSignatureBlock, TextBlocks } from "./footer/TextBlocks.tsx";
import { TotalsPanel } from "./footer/TotalsPanel.tsx";
import { BillToBlock, ShipToBlock } from "./header/AddressBlocks.tsx";
import { NumberDateBlock } from "./header/NumberDateBlock.tsx";
import { MemberDiscountBanner, PartyBlock } from "./header/PartyBlock.tsx";
import { SaveControl } from "./SaveControl.tsx";
import type { BillEditor } from "./useBillEditor.ts";

interface VoucherFormProps {
  title: string;
  page: FormPage;
  editor: BillEditor;
  /** A new sales invoice can be looked over before it is sent. */
  offersPreview?: boolean;
  /**
   * Handed on to the totals panel as it is. The edit page fills it, and the create page leaves it
   * out.
   */
  receivedPayments?: ReactNode;
}

/** The one form on which every kind of voucher is entered and edited. */
export function VoucherForm({ title, page, editor, offersPreview, receivedPayments }: VoucherFormProps) {
  const { party, lines, stored } = editor.bill;
  // The first free line, or the first line if none is free. It is undefined for a bill without
  // lines, which the shortcut below checks for.
  const freeLine = lines.find(isFree) ?? lines[0];

  /** An edit is given up without a question, so a stray Escape in one of its fields only leaves that field. */
  function stepBack() {
    const focused = document.activeElement;
    // On a stored bill, a second Escape finds no field focused and goes on to cancel. On a new
    // bill even the first one cancels, from inside a field too.
    if (stored && focused instanceof HTMLElement && focused.matches("input, select, textarea")) focused.blur();
    else void page.cancel();
  }

  useCollapsedSidebar();
  useWayThroughForm(editor);
  useFormKeys({ onSave: page.save, onCancel: stepBack });
  // An open dialog ends each expression early, so focus does not move behind it. Mantine ignores
  // these keys by default while an input, textarea or select has the focus, so a typed capital Y
  // stays text. Physical keys are matched by their position, whatever the keyboard layout.
  useHotkeys([
    ["shift+Y", () => isDialogOpen() || focusField(PARTY_FIELD), { usePhysicalKeys: true }],
    ["shift+M", () => isDialogOpen() || (freeLine && focusField(itemField(freeLine.key))), { usePhysicalKeys: true }],
  ]);

  const actions = (
    <FormActions page={page}>
      <SaveControl offersPreview={offersPreview} isSaving={page.busy} onSave={page.save} />
    </FormActions>
  );

  // The alert on a missing home state does not block entry here. The address blocks need a party
  // that is not a walk-in.
  return (
    <Page title={title} actions={actions}>
      {editor.rules.homeState === null && (
        <Alert color="red" py="xs" flex="none">
          {translate("Please select Place Of Supply. Kindly add Place Of Supply")}{" "}
          <Anchor component={Link} to="/setting/business">
            {translate("here")}
          </Anchor>
          .
        </Alert>
      )}
      <Paper withBorder px="md" py="sm" display="grid" style={{ gridTemplateColumns: "300px 1.35fr 1fr 1fr", gap: 24 }}>
        <NumberDateBlock editor={editor} />
        <PartyBlock editor={editor} />
        {party && !isWalkIn(party) && (
          <>
            <BillToBlock editor={editor} />
            <ShipToBlock editor={editor} />
          </>
        )}
      </Paper>
      <MemberDiscountBanner editor={editor} />
      <Cart editor={editor} />
      <Box display="grid" style={{ gridTemplateColumns: "minmax(0, 1fr) 420px", gap: 10 }}>
        <Paper withBorder px="md" py="sm">
          <TextBlocks editor={editor} />
        </Paper>
        <Paper withBorder px="md" py="sm">
          <Stack gap="sm">
            <TotalsPanel editor={editor} receivedPayments={receivedPayments} />
            <AuthorizedSignatureBlock />
          </Stack>
        </Paper>
      </Box>
    </Page>
  );
}
