import { createAction, createSlice, type PayloadAction } from "@reduxjs/toolkit";
import { type SyncResourceType, syncResourceTypes } from "#shared/sync/syncResources.ts";
import { logout } from "../session/authSlice.ts";

/** Forgets everything that belongs to a business: every slice but the session's and the shell's starts afresh. */
export const resetBusinessState = createAction("root/resetBusinessState");

const initialState = {
  /** The sidebar is collapsed. */
  isToggleShow: false,
  /** The PIN lock is on. A restart lifts it. */
  isLocked: false,
  isSyncing: false,
  /** The first synchronisation after installation is running. */
  initialSyncStatus: false,
  realtimeConnectionMessage: null as string | null,
  /** Raised with every reset, so that an answer meant for an earlier business is dropped. */
  businessEpoch: 0,
  /** How often each kind of record has changed, here or on the server. Queries reload when theirs rises. */
  revisions: {} as Partial<Record<SyncResourceType, number>>,
  /** How often all that is on show had to be read again. */
  rereads: 0,
};

type SharedState = typeof initialState;

const setter =
  <Key extends keyof SharedState>(key: Key) =>
  (state: SharedState, { payload }: PayloadAction<SharedState[Key]>) => {
    state[key] = payload;
  };

const afresh = (state: SharedState) => ({ ...initialState, businessEpoch: state.businessEpoch + 1 });

export const sharedSlice = createSlice({
  name: "sharedSlice",
  initialState,
  reducers: {
    changeToggleShow: setter("isToggleShow"),
    setLocked: setter("isLocked"),
    syncingProcess: setter("isSyncing"),
    initialSynProcess: setter("initialSyncStatus"),
    setRealtimeConnectionMessage: setter("realtimeConnectionMessage"),
    /** Records of these kinds have changed; without a list, of any kind. */
    recordsChanged(state, { payload = syncResourceTypes }: PayloadAction<readonly SyncResourceType[] | undefined>) {
      for (const type of payload) state.revisions[type] = (state.revisions[type] ?? 0) + 1;
    },
    /** Somebody has learnt that the page is behind the server: every query on show reloads, whatever it watches. */
    readAgain(state) {
      state.rereads += 1;
    },
  },
  extraReducers: (builder) => builder.addCase(resetBusinessState, afresh).addCase(logout, afresh),
});

export const {
  changeToggleShow,
  setLocked,
  syncingProcess,
  initialSynProcess,
  setRealtimeConnectionMessage,
  recordsChanged,
  readAgain,
} = sharedSlice.actions;

export function revisionOf({ revisions, rereads }: SharedState, types: readonly SyncResourceType[]): number {
  return types.reduce((sum, type) => sum + (revisions[type] ?? 0), rereads);
}
