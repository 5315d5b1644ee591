import { useDidUpdate, useSetState } from "@mantine/hooks";
import { useEffect } from "react";
import { homeStateOf } from "#shared/states.ts";
import { cachedTaxList, selectActiveTaxList } from "#ui/catalogue/index.ts";
import { useOnlineStatus } from "#ui/core/server/online.ts";
import { selectIsGstEnabled, useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { useHolidays } from "#ui/staff/index.ts";
import { blocks } from "../blocks/store.ts";
import { partyMembership } from "../reservations/store.ts";
import { useSlots } from "../slots/store.ts";
import { type BookingStart, newDraft, quoteOf } from "./draft.ts";

/** A fresh draft, and all that must be read before its price is right. */
export function useBookingForm(start: BookingStart) {
  const dispatch = useAppDispatch();
  const [draft, change] = useSetState(newDraft(start));
  const allBlocks = useQuery(blocks);
  const holidays = useHolidays();
  const daySlots = useSlots(draft.day);
  const membership = useQuery(partyMembership, draft.party ? { partyId: draft.party.id, day: draft.day } : skip);
  const homeState = homeStateOf(useSettings());
  const taxList = useAppSelector(selectActiveTaxList);
  const isGstEnabled = useAppSelector(selectIsGstEnabled);
  useEffect(() => void dispatch(cachedTaxList.fetch()), [dispatch]);

  const queries = [allBlocks, holidays, daySlots, membership];
  const failure = queries.find(({ error }) => error)?.error;
  const reload = () => Promise.all([...queries.map(({ refresh }) => refresh()), dispatch(cachedTaxList.fetch())]);
  // A read that failed while the server was away would hold Save back.
  const isOnline = useOnlineStatus();
  useDidUpdate(() => {
    if (isOnline && failure) void reload();
  }, [isOnline]);
  const quote = quoteOf(draft, {
    blocks: allBlocks.data ?? [],
    holidays: new Set(holidays.data?.map(({ date }) => date)),
    membershipId: membership.data?.id ?? null,
    taxList,
    isGstEnabled,
    homeState,
  });

  return {
    draft,
    change,
    quote,
    blocks: allBlocks.data,
    daySlots,
    failure,
    // The slots are read again after every sale of the business, which must not hold Save back.
    isReady:
      !failure && daySlots.data !== undefined && ![allBlocks, holidays, membership].some(({ loading }) => loading),
    reload,
  };
}

export type BookingForm = ReturnType<typeof useBookingForm>;
