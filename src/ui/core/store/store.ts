import {
  combineReducers,
  configureStore,
  isAnyOf,
  type Reducer,
  type ThunkAction,
  type ThunkDispatch,
  type UnknownAction,
} from "@reduxjs/toolkit";
import { authSlice, logout } from "../session/authSlice.ts";
import { initInstallSlice } from "../session/initInstallSlice.ts";
import { getSettingSlice } from "../settings/settingsSlice.ts";
import { resetBusinessState, sharedSlice } from "./sharedSlice.ts";

const coreReducers = {
  auth: authSlice.reducer,
  initInstall: initInstallSlice.reducer,
  getSetting: getSettingSlice.reducer,
  sharedSlice: sharedSlice.reducer,
};

/** The core's part of the state. A feature reads its own slices through `selectorOf`. */
export type RootState = { [Key in keyof typeof coreReducers]: ReturnType<(typeof coreReducers)[Key]> };
export type AppDispatch = ThunkDispatch<RootState, unknown, UnknownAction>;
export type AppThunk<Result = void> = ThunkAction<Result, RootState, unknown, UnknownAction>;

/** A slice as the store mounts it: under the key `reducerPath`. */
export interface MountedSlice {
  reducerPath: string;
  reducer(state: never, action: UnknownAction): unknown;
  /** For the few slices that belong to the program and not to a business, such as the update state. */
  outlivesBusiness?: boolean;
  /** The slice survives a restart. */
  persisted?: boolean;
}

const leavesBusiness = isAnyOf(resetBusinessState, logout);

/** It also starts from a part of the state, such as what a restart has left. */
type RootReducer = Reducer<RootState, UnknownAction, Partial<RootState>>;

export function createRootReducer(slices: MountedSlice[]): RootReducer {
  const reducers: Record<string, MountedSlice["reducer"]> = { ...coreReducers };
  for (const { reducerPath, reducer } of slices) {
    if (reducerPath in reducers) throw new Error(`Two slices share the store key ${reducerPath}`);
    reducers[reducerPath] = reducer;
  }
  const combined = combineReducers(reducers as Record<string, Reducer>) as unknown as RootReducer;
  const kept = new Set(["auth", "initInstall", "sharedSlice"]);
  for (const slice of slices) if (slice.outlivesBusiness) kept.add(slice.reducerPath);

  return (state, action) => {
    if (!state || !leavesBusiness(action)) return combined(state, action);
    return combined(Object.fromEntries(Object.entries(state).filter(([key]) => kept.has(key))) as RootState, action);
  };
}

export function createStore(reducer: RootReducer, preloadedState?: Partial<RootState>) {
  return configureStore({
    reducer,
    preloadedState,
    // The development checks walk the whole state on every action, which a list of 20,000 products cannot afford.
    middleware: (defaults) => defaults({ immutableCheck: false, serializableCheck: false }),
  });
}
