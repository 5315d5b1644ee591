import type { UnknownAction } from "@reduxjs/toolkit";
import { useEffect } from "react";
import { useEvery } from "../kit/useEvery.ts";
import { requireOnline, useOnlineStatus } from "../server/online.ts";
import type { ServerClient } from "../server/serverClient.ts";
import { selectIsInBusiness } from "../session/selectors.ts";
import { type ActionTools, asyncAction } from "./asyncAction.ts";
import { selectorOf, useAppDispatch, useAppSelector } from "./hooks.ts";
import type { AppThunk } from "./store.ts";

/** A list that lives on the server and is needed without it too: its last answer survives a restart. */
export function keptList<Item>(storeKey: string, type: string, load: (tools: ActionTools) => Promise<Item[]>) {
  const initialState: readonly Item[] = [];
  const fetch = asyncAction(type, (_: undefined, tools) => load(tools));
  const reducer = (state = initialState, action: UnknownAction) =>
    fetch.fulfilled.match(action) ? action.payload : state;

  /** A write to the list. It has ended only when the list has been read again. */
  function change<Arg>(changeType: string, send: (arg: Arg, server: ServerClient) => Promise<unknown>) {
    return asyncAction(changeType, async (arg: Arg, { server, dispatch }) => {
      await requireOnline();
      try {
        await send(arg, server);
      } catch (error) {
        // The answer may have been lost, or somebody else may have been quicker. The user learns of the failure first.
        void dispatch(fetch());
        throw error;
      }
      await dispatch(fetch());
    });
  }

  const select = selectorOf({ reducerPath: storeKey, getInitialState: () => initialState });
  return { reducerPath: storeKey, reducer, persisted: true, select, fetch, change };
}

/** Counters stay open all day, while another desk changes what they bill by. */
const KEPT_FOR_MS = 5 * 60_000;

/** Reads a kept list as its caller appears, whenever a business is entered or the server comes back, and from time to time. */
export function useKeptFresh({ fetch }: { fetch: () => AppThunk<unknown> }): void {
  const dispatch = useAppDispatch();
  const isOnline = useOnlineStatus();
  const epoch = useAppSelector((state) => (selectIsInBusiness(state) ? state.sharedSlice.businessEpoch : null));
  useEffect(() => {
    if (isOnline && epoch !== null) dispatch(fetch());
  }, [dispatch, fetch, isOnline, epoch]);
  useEvery(KEPT_FOR_MS, isOnline && epoch !== null, () => dispatch(fetch()));
}
