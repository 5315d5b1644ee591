/*
 * Gathers what is written on a bill beside its figures: custom attributes, notes, reference and
 * terms, followed by the bank details from the settings. Each text is folded into a link until it
 * is clicked. The texts themselves live on the bill and each keystroke is set there, so folding
 * one loses nothing. Bank details and signature are only shown here, and come from the settings.
 */
import { CloseButton, Image, Stack, Text, Textarea } from "@mantine/core";
import { useState } from "react";
import { CustomAttributeFields } from "#ui/attributes/index.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";
import { BlockHeading, FoldedLink } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";

/**
 * The label stands on the folded link, the title above the open text and as its name for screen
 * readers. The parent holds the value, and onChange gets the whole new text.
 */
interface FoldedTextProps {
  label: string;
  title: string;
  placeholder?: string;
  value: string;
  /** What an empty text starts with when it is unfolded. */
  suggestion?: string | null;
  /** Enter leads on from it, and Shift+Enter begins a line. */
  isShort?: boolean;
  onChange(text: string): void;
}

function FoldedText({ label, title, placeholder = "", value, suggestion, isShort, onChange }: FoldedTextProps) {
  // Starts folded even where there is a text, which is then handed to the link.
  const [isOpen, setOpen] = useState(false);

  function unfold() {
    // The suggestion becomes the real text at once, not a mere placeholder, and is saved if left
    // as it is. A text that is already there is never replaced, but one that was erased gets the
    // suggestion again when next unfolded.
    if (!value && suggestion) onChange(suggestion);
    setOpen(true);
  }

  if (!isOpen) return <FoldedLink label={label} text={value} onClick={unfold} />;
  // A short text carries the enterkeyhint "next", by which the form's key handling recognises the
  // text areas that Enter may leave. Without it, Enter begins a line.
  return (
    <Stack gap={2}>
      <BlockHeading title={title}>
        <CloseButton size="xs" title={translate("Clear Item")} onClick={() => setOpen(false)} />
      </BlockHeading>
      <Textarea
        autoFocus
        autosize
        minRows={2}
        maxRows={6}
        enterKeyHint={isShort ? "next" : undefined}
        aria-label={translate(title)}
        placeholder={translate(placeholder)}
        value={value}
        onChange={(event) => onChange(event.currentTarget.value)}
      />
    </Stack>
  );
}

function BankDetailsBlock() {
  const { account_number, ifsc_code, card_holder_name, bank, branch_name } = useSettings();
  // Rows without a value are dropped. Bank and branch share one row, and filtering before the join
  // avoids a stray comma when only one of them is set.
  const rows = [
    { label: "Account Number", value: account_number },
    { label: "IFSC Code", value: ifsc_code },
    { label: "Holder Name", value: card_holder_name },
    { label: "Bank", value: [bank, branch_name].filter(Boolean).join(", ") },
  ].filter(({ value }) => value);
  // Without this, the heading would stand over nothing.
  if (rows.length === 0) return null;
  return (
    <div>
      <BlockHeading title="BANK DETAILS" />
      {rows.map(({ label, value }) => (
        <Text key={label} size="xs">
          <Text span inherit c="dimmed" display="inline-block" miw={110}>{`${translate(label)} : `}</Text>
          {value}
        </Text>
      ))}
    </div>
  );
}

/**
 * Takes up no room until a signature is set. It is not part of TextBlocks, so whoever lays out the
 * form places it.
 */
export function AuthorizedSignatureBlock() {
  const { signature } = useSettings();
  if (!signature) return null;
  return (
    <Stack gap={2} align="flex-end">
      <Text size="xs" fw={600} c="dimmed">
        {translate("AUTHORIZED SIGNATURE")}
      </Text>
      <Image src={signature} alt="" w={175} h={70} fit="contain" />
    </Stack>
  );
}

export function TextBlocks({ editor: { bill, set } }: { editor: BillEditor }) {
  // The terms of the settings are passed as a suggestion only. They reach the bill when the empty
  // text is unfolded, so a bill whose terms stay folded keeps its tnc as it was.
  const { terms_and_conditions } = useSettings();
  return (
    <Stack gap="sm">
      <CustomAttributeFields
        resource="voucher"
        value={bill.custom_attributes}
        onChange={(custom_attributes) => set({ custom_attributes })}
      />
      <FoldedText
        label="+ Add Notes"
        title="NOTES"
        placeholder="Please Enter Your Note."
        value={bill.notes}
        onChange={(notes) => set({ notes })}
      />
      <FoldedText
        label="+ Add Reference"
        title="REFERENCE"
        isShort
        placeholder="Please enter your reference"
        value={bill.reference}
        onChange={(reference) => set({ reference })}
      />
      <FoldedText
        label="+ Add Terms and Conditions"
        title="TERMS AND CONDITIONS"
        suggestion={terms_and_conditions}
        value={bill.tnc}
        onChange={(tnc) => set({ tnc })}
      />
      <BankDetailsBlock />
    </Stack>
  );
}
