import type { UnknownAction } from "@reduxjs/toolkit";
import { useState } from "react";
import { useDispatch, useSelector } from "react-redux";
import type { OpenRequests } from "../server/serverClient.ts";
import type { AppDispatch, AppThunk, RootState } from "./store.ts";

const useStoreDispatch = useDispatch.withTypes<AppDispatch>();

/** Hands the given ids to every action that it dispatches, and to those that they dispatch in turn. */
function dispatchWith(dispatch: AppDispatch, openRequests: OpenRequests): AppDispatch {
  const own = (action: UnknownAction | AppThunk<unknown>) =>
    typeof action === "function"
      ? dispatch((_, getState) => action(own as AppDispatch, getState, openRequests))
      : dispatch(action);
  return own as AppDispatch;
}

/** Each component has a dispatch of its own, so that the server can tell one form's second try from another form's save. */
export function useAppDispatch(): AppDispatch {
  const dispatch = useStoreDispatch();
  return useState(() => dispatchWith(dispatch, new Map()))[0];
}

export const useAppSelector = useSelector.withTypes<RootState>();

/** The selector of a feature's slice, which the core's `RootState` does not know by name. */
export function selectorOf<State>(slice: { reducerPath: string; getInitialState(): State }) {
  return (state: RootState) => Reflect.get(state, slice.reducerPath) as State;
}
