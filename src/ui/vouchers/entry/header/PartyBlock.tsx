/*
 * Shows who the bill is for, with contact facts and the place of supply, and a banner for a member
 * discount. Neither part holds state of its own: both read the editor's bill and write back to it.
 * A party is chosen through usePartyChoice and a place of supply through change, which also hands
 * over the rules, while the banner replaces one field with set.
 */
import { ActionIcon, Alert, Button, Group, HoverCard, Stack, Text } from "@mantine/core";
import { IconCheck, IconInfoCircle } from "@tabler/icons-react";
import { isWalkIn } from "#shared/records/parties.ts";
import { formatDate } from "#shared/time/dates.ts";
import { Advice } from "#ui/core/kit/fields/advice.tsx";
import { refusing } from "#ui/core/kit/fields/refusal.ts";
import { StateSelect } from "#ui/core/kit/fields/StateSelect.tsx";
import { translate } from "#ui/i18n/index.ts";
import { PartyBalance, PartyPicker, PartyQuickGlance } from "#ui/parties/index.ts";
import { setPlaceOfSupply } from "../../sale/header.ts";
import { ownBalanceOf } from "../../sale/openRest.ts";
import { PARTY_FIELD } from "../focus.ts";
import { BlockHeading, LinkButton } from "../parts.tsx";
import type { BillEditor } from "../useBillEditor.ts";
import { usePartyChoice } from "./usePartyChoice.ts";

/**
 * The icon is left out of the Tab order, so the keyboard passes from field to field without
 * stopping here.
 */
function QuickGlance({ partyId }: { partyId: number | undefined }) {
  return (
    <HoverCard position="right-start" shadow="md" openDelay={200}>
      <HoverCard.Target>
        <ActionIcon size="xs" tabIndex={-1} aria-label={translate("QUICK GLANCE")}>
          <IconInfoCircle size={15} />
        </ActionIcon>
      </HoverCard.Target>
      <HoverCard.Dropdown>
        <PartyQuickGlance partyId={partyId} />
      </HoverCard.Dropdown>
    </HoverCard>
  );
}

/**
 * An empty text shows as "--", just as a missing value does.
 */
function Fact({ label, value }: { label: string; value: string | null | undefined }) {
  return (
    <Text size="xs" textWrap="nowrap">
      <Text span inherit c="dimmed">{`${translate(label)} : `}</Text>
      {value || "--"}
    </Text>
  );
}

/**
 * The Edit link is drawn only for a party that is not a walk-in. Phone and GSTIN keep their places
 * even when unknown, while SINCE appears only if the party has a creation date.
 */
export function PartyBlock({ editor }: { editor: BillEditor }) {
  const { bill, change, isPricing } = editor;
  const { party } = bill;
  // The picker props are spread last on the picker, so they win over a prop of the same name
  // written before them. A party without an id is given to the picker with id 0, its name still
  // showing.
  const { pickerProps, edit } = usePartyChoice(editor);
  // While prices are being worked out, the whole block is given a reason to refuse input; null
  // lifts that again.
  return (
    // The items below stay in place as a party's details come.
    <Stack gap={2} mih={126} {...refusing(isPricing ? translate("Please wait…") : null)}>
      <BlockHeading title="PARTY" beside={<QuickGlance partyId={party?.id} />}>
        {party && !isWalkIn(party) && <LinkButton label="Edit" onClick={() => edit("general")} />}
      </BlockHeading>
      <PartyPicker
        id={PARTY_FIELD}
        aria-label={translate("PARTY")}
        autoFocus={!party}
        clearable
        value={party && { id: party.id ?? 0, name: party.name, phone_number: party.phone_number ?? null }}
        {...pickerProps}
      />
      <Advice>
        <PartyBalance party={party} own={ownBalanceOf(bill)} />
      </Advice>
      {party && (
        <>
          <Group gap="sm" mt={2} style={{ rowGap: 0 }}>
            <Fact label="PHONE" value={party.phone_number} />
            <Fact label="GSTIN" value={party.gstin} />
            {party.created_at && <Fact label="SINCE" value={formatDate(party.created_at, "DD/MM/YYYY")} />}
          </Group>
          <BlockHeading title="PLACE OF SUPPLY">
            <StateSelect
              size="xs"
              aria-label={translate("PLACE OF SUPPLY")}
              value={bill.place_of_supply}
              onChange={(code) => change((held, rules) => setPlaceOfSupply(held, code, rules))}
            />
          </BlockHeading>
        </>
      )}
    </Stack>
  );
}

/**
 * The button flips isApplied and keeps the rest of the pricing, so the banner stays and the choice
 * can be reversed. A 5% discount that is applied shows in green with a red Clear; after a click it
 * reads "is not applied", in yellow with a green Apply.
 */
export function MemberDiscountBanner({ editor: { bill, set } }: { editor: BillEditor }) {
  const pricing = bill.memberPricing;
  // Without member pricing on the bill there is nothing to apply or clear.
  if (!pricing) return null;
  const { isApplied } = pricing;
  return (
    <Alert
      color={isApplied ? "green" : "yellow"}
      icon={isApplied ? <IconCheck /> : <IconInfoCircle />}
      py="xs"
      flex="none"
    >
      <Group justify="space-between" wrap="nowrap">
        <Text>
          {translate("Member discount for ")}
          <b>{pricing.product_name}</b> {translate("(Expires @ ")}
          {formatDate(pricing.expiry_at, "DD-MM-YYYY") || "N/A"}
          {" ) | "}
          <b>{pricing.discount_rate}%</b> {isApplied ? translate("is applied") : translate("is not applied")}
        </Text>
        <Button
          size="compact-xs"
          variant="outline"
          color={isApplied ? "red" : "green"}
          onClick={() => set({ memberPricing: { ...pricing, isApplied: !isApplied } })}
        >
          {isApplied ? translate("Clear") : translate("Apply")}
        </Button>
      </Group>
    </Alert>
  );
}
