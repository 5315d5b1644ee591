import { type AsyncThunk, createAsyncThunk } from "@reduxjs/toolkit";
import type { SyncResourceType } from "#shared/sync/syncResources.ts";
import { logError } from "../bridge.ts";
import { isAlreadySaved } from "../server/apiRequest.ts";
import { untilOnline } from "../server/online.ts";
import { type OpenRequests, type ServerClient, serverClient } from "../server/serverClient.ts";
import { readAgain, recordsChanged } from "./sharedSlice.ts";
import type { AppDispatch, RootState } from "./store.ts";

export interface ActionTools {
  server: ServerClient;
  dispatch: AppDispatch;
  getState(): RootState;
}

export interface ActionOptions {
  /** Leads the line that a failure writes to the error log; the action's type by default. */
  logAs?: string;
  /** The kinds of record that the action changes. Queries that watch them reload. */
  changes?: readonly SyncResourceType[];
  /** For the steps of entering and leaving a business, whose answers must not be dropped as late. */
  spansBusinesses?: boolean;
}

export type AsyncAction<Result, Arg> = AsyncThunk<Result, Arg, { state: RootState; dispatch: AppDispatch }>;

/**
 * A read or write of the page, through the bridge or on the server. A failure is logged and rejects the action;
 * `await dispatch(action(arg)).unwrap()` gives the result or throws `{ message, code }`.
 */
export function asyncAction<Result, Arg = void>(
  type: string,
  run: (arg: Arg, tools: ActionTools) => Promise<Result>,
  { logAs = type, changes, spansBusinesses = false }: ActionOptions = {},
): AsyncAction<Result, Arg> {
  return createAsyncThunk<Result, Arg, { state: RootState; dispatch: AppDispatch }>(type, async (arg, thunk) => {
    const { dispatch, getState } = thunk;
    const openRequests = thunk.extra as OpenRequests | undefined;
    const epoch = getState().sharedSlice.businessEpoch;
    const server = serverClient(getState, openRequests, () => void untilOnline().then(() => dispatch(readAgain())));
    try {
      const result = await run(arg, { dispatch, getState, server });
      if (!spansBusinesses && getState().sharedSlice.businessEpoch !== epoch) {
        throw new Error("The business is no longer open");
      }
      if (changes) dispatch(recordsChanged(changes));
      return thunk.fulfillWithValue(result);
    } catch (error) {
      logError(logAs, error);
      if (isAlreadySaved(error)) dispatch(readAgain());
      throw error;
    }
  });
}
