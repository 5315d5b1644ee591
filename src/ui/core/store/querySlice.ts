import { useDidUpdate } from "@mantine/hooks";
import { createAction, type UnknownAction } from "@reduxjs/toolkit";
import { createContext, use, useCallback, useEffect, useEffectEvent } from "react";
import { type SyncResourceType, syncResourceTypes } from "#shared/sync/syncResources.ts";
import { useToday } from "../kit/calendar/useChosenDay.ts";
import { useEvery } from "../kit/useEvery.ts";
import { useOnlineStatus } from "../server/online.ts";
import { type ActionTools, asyncAction } from "./asyncAction.ts";
import { selectorOf, useAppDispatch, useAppSelector } from "./hooks.ts";
import { revisionOf } from "./sharedSlice.ts";
import type { AppThunk } from "./store.ts";

const RETRY_MS = 10_000;

interface QueryState<Data> {
  data?: Data;
  /** The argument that `data` and `errorMessage` belong to. */
  arg?: unknown;
  /** The same as JSON. */
  argKey?: string;
  /** The latest request while it runs. Answers to earlier ones are ignored. */
  requestId?: string;
  /** The revision of the watched records that the latest request saw. */
  revision?: string;
  errorMessage?: string;
}

interface QueryOptions {
  logAs?: string;
  /** What a failed read tells the user, in place of the failure's own text. */
  failure?: string;
  /** The kinds of record whose change makes the answer stale; all of them by default. */
  watches?: readonly SyncResourceType[];
  /** For lists of the back end that many screens share: load on first use, and again only when stale. */
  cached?: boolean;
}

interface Reading<Arg> {
  arg: Arg;
  revision: string;
  /** Nobody has asked for it, so a failure stays on show until there is an answer. */
  isRetry?: boolean;
}

const keyOf = (arg: unknown) => JSON.stringify(arg) ?? "";

/**
 * A slice that holds the answer to one read. The latest request wins; a new argument drops the old answer at once,
 * and a failed reload keeps the rows.
 */
export function querySlice<Data, Arg = void>(
  storeKey: string,
  type: string,
  load: (arg: Arg, tools: ActionTools) => Promise<Data>,
  { logAs, failure, watches = syncResourceTypes, cached = false }: QueryOptions = {},
) {
  const initialState: QueryState<Data> = {};
  const request = asyncAction(type, ({ arg }: Reading<Arg>, tools) => load(arg, tools), { logAs });
  /** Replaces the held answer, for a change whose outcome is known without reading again. */
  const setData = createAction(`${storeKey}/setData`, (payload: Data) => ({ payload }));
  const select = selectorOf({ reducerPath: storeKey, getInitialState: () => initialState });

  function reducer(state = initialState, action: UnknownAction): QueryState<Data> {
    if (request.pending.match(action)) {
      const { requestId, arg } = action.meta;
      const argKey = keyOf(arg.arg);
      const { data, errorMessage }: QueryState<Data> = argKey === state.argKey ? state : {};
      const shownError = arg.isRetry ? errorMessage : undefined;
      return { data, arg: arg.arg, argKey, requestId, revision: arg.revision, errorMessage: shownError };
    }
    if (request.fulfilled.match(action) && action.meta.requestId === state.requestId) {
      return { ...state, data: action.payload, requestId: undefined, errorMessage: undefined };
    }
    if (request.rejected.match(action) && action.meta.requestId === state.requestId) {
      return { ...state, errorMessage: failure ?? (action.error.message || "Request failed"), requestId: undefined };
    }
    return setData.match(action) ? { ...state, data: action.payload } : state;
  }

  const selectRevision = ({ sharedSlice }: Parameters<typeof select>[0]) =>
    `${sharedSlice.businessEpoch}:${revisionOf(sharedSlice, watches)}`;

  /** Reads afresh. Resolves when the request has ended, whatever its outcome; `.unwrap()` gives the data or throws. */
  const fetch =
    (arg: Arg): AppThunk<ReturnType<ReturnType<typeof request>>> =>
    (dispatch, getState) =>
      dispatch(request({ arg, revision: selectRevision(getState()) }));

  /** Reads what the slice holds afresh. Whoever asks may have waited, and another argument be on show since. */
  const refresh = (): AppThunk<unknown> => (dispatch, getState) => {
    const { arg, argKey } = select(getState());
    return argKey !== undefined && dispatch(fetch(arg as Arg));
  };

  /** Reads, unless the slice holds or awaits a current answer. */
  const ensure =
    (arg: Arg, isRetry?: boolean): AppThunk =>
    (dispatch, getState) => {
      const state = select(getState());
      const revision = selectRevision(getState());
      const hasFailed = state.errorMessage && !state.requestId;
      const isCurrent = state.argKey === keyOf(arg) && state.revision === revision && !hasFailed;
      if (!isCurrent || !(cached || state.requestId)) void dispatch(request({ arg, revision, isRetry }));
    };

  return { reducerPath: storeKey, cached, reducer, select, selectRevision, fetch, refresh, ensure, setData };
}

export type QuerySlice<Data, Arg = void> = ReturnType<typeof querySlice<Data, Arg>>;

export interface Query<Data> {
  /** The answer for the current argument, once there is one. It stays while it is reloaded. */
  data: Data | undefined;
  /** A read is under way, and no failure is on show. */
  loading: boolean;
  error: string | undefined;
  refresh(): Promise<unknown>;
}

/** Given to `useQuery` in place of an argument that is not known yet: nothing is read. */
export const skip = Symbol("skip");

/** Whether a component is on show. What a tab keeps while another is open is not. */
export const OnShow = createContext(true);

/**
 * Reads while the component is on show: on opening, for a new argument, when the watched records change, and on a new
 * day, as what is late or falls into a period changes with it. A read that failed is made again every 10 s, and as soon
 * as the server is back.
 */
export function useQuery<Data>(slice: QuerySlice<Data>): Query<Data>;
export function useQuery<Data, Arg>(slice: QuerySlice<Data, Arg>, arg: NoInfer<Arg> | typeof skip): Query<Data>;
export function useQuery<Data, Arg>(slice: QuerySlice<Data, Arg>, arg?: Arg | typeof skip): Query<Data> {
  const dispatch = useAppDispatch();
  const state = useAppSelector(slice.select);
  const revision = useAppSelector(slice.selectRevision);
  const isOnShow = use(OnShow);
  const day = useToday();
  const argKey = arg === skip ? null : keyOf(arg);

  const ensure = useEffectEvent(
    (isRetry?: boolean) => arg !== skip && isOnShow && dispatch(slice.ensure(arg as Arg, isRetry)),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these is a reason to read
  useEffect(() => void ensure(), [slice, argKey, revision, isOnShow, day]);

  // Only the cached lists are sure to lie on this computer. All else waits for the server.
  const mayAnswer = useOnlineStatus() || slice.cached;
  const isToBeRetried = mayAnswer && state.argKey === argKey && state.errorMessage !== undefined;
  useEvery(RETRY_MS, isToBeRetried, () => ensure(true));
  useDidUpdate(() => {
    if (isToBeRetried) ensure(true);
  }, [mayAnswer]);

  const isSkipped = arg === skip;
  const refresh = useCallback(async () => !isSkipped && dispatch(slice.refresh()), [dispatch, slice, isSkipped]);

  if (state.argKey !== argKey) return { data: undefined, loading: argKey !== null, error: undefined, refresh };
  const { data, requestId, errorMessage: error } = state;
  return { data, loading: requestId !== undefined && error === undefined, error, refresh };
}
