/*
 * Holds the state of the booking form and gathers what its price depends on. The choices live in
 * one state object; the draft adds today's date where no day is chosen, and `quoteOf` derives the
 * figures from it on every render. Blocks, holidays, slots, membership and taxes come from the
 * store, and `isReady` tells when the price can be relied on. If the price then moves under an
 * unchanged draft, the paid mark is taken back.
 */
import { useSetState } from "@mantine/hooks";
import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { homeStateOf } from "#shared/gst/states.ts";
import { cachedTaxList, selectActiveTaxList } from "#ui/catalogue/index.ts";
import { useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectIsGstEnabled, useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { useHolidays } from "#ui/staff/index.ts";
import { blocks } from "../blocks/store.ts";
import { partyMembership } from "../reservations/store.ts";
import { useSlots } from "../slots/store.ts";
import { type BookingStart, type Draft, newDraft, quoteOf } from "./draft.ts";

/** Tells when the price has changed though no choice has: another desk changed the block, a rule or the holidays. */
function usePriceNotice(draft: Draft, payable: number, isReady: boolean, onChange: () => void): void {
  // The draft and price last seen while ready. Drafts are compared by identity, so a price that
  // moves along with a new choice raises no notice, whereas 500 turning into 600 under the same
  // draft does.
  const shown = useRef<{ draft: Draft; payable: number }>(null);
  // `onChange` is a new function on each render; as an effect event it stays current without
  // running the effect again.
  const tell = useEffectEvent(onChange);
  useEffect(() => {
    // While something loads, the price may be provisional, so it is neither compared nor
    // remembered.
    if (!isReady) return;
    const isNew = shown.current?.draft === draft && shown.current.payable !== payable;
    shown.current = { draft, payable };
    if (isNew) tell();
  }, [draft, payable, isReady]);
}

/** A fresh draft, and all that must be read before its price is right. */
export function useBookingForm(start: BookingStart) {
  const dispatch = useAppDispatch();
  // Kept as the very object that the state starts from, because `isChanged` compares against it.
  const [opened] = useState(() => newDraft(start));
  const [choices, change] = useSetState(opened);
  const today = useToday();
  // The memo keeps the draft's identity stable between renders, on which `usePriceNotice` relies.
  // An unchosen day follows today, even past midnight.
  const draft = useMemo(() => ({ ...choices, day: choices.day ?? today }), [choices, today]);
  const allBlocks = useQuery(blocks);
  const holidays = useHolidays();
  const daySlots = useSlots(draft.day);
  // Nothing is asked until there is a party.
  const membership = useQuery(partyMembership, draft.party ? { partyId: draft.party.id, day: draft.day } : skip);
  const homeState = homeStateOf(useSettings());
  const taxList = useAppSelector(selectActiveTaxList);
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  useKeptFresh(cachedTaxList);

  const queries = [allBlocks, holidays, daySlots, membership];
  const failure = queries.find(({ error }) => error)?.error;
  const reload = () => Promise.all([...queries.map(({ refresh }) => refresh()), dispatch(cachedTaxList.fetch())]);
  const quote = quoteOf(draft, {
    blocks: allBlocks.data ?? [],
    holidays: new Set(holidays.data?.map(({ date }) => date)),
    membershipId: membership.data?.id ?? null,
    taxList,
    isGstEnabled,
    homeState,
  });

  // The slots are read again after every sale of the business, which must not hold Save back.
  const isReady =
    !failure && daySlots.data !== undefined && ![allBlocks, holidays, membership].some(({ loading }) => loading);
  // Clearing `isPaid` makes a new draft, so the notice is not repeated, and `refusalsOf` asks for
  // payment again if anything is payable.
  usePriceNotice(draft, quote.price.payable, isReady, () => {
    change({ isPaid: false });
    notify.warning("The price has changed. Please check the total and save again.");
  });

  // Any call of `change` makes a new object, so this stays true even when a choice is set back.
  const isChanged = choices !== opened;
  return {
    draft,
    chosenDay: choices.day,
    isChanged,
    change,
    quote,
    blocks: allBlocks.data,
    daySlots,
    failure,
    isReady,
    reload,
  };
}

export type BookingForm = ReturnType<typeof useBookingForm>;
