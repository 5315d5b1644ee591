import { useEffect, useState } from "react";
import type { AppStatus } from "#shared/bridge/events.ts";
import { bridge } from "#ui/core/bridge.ts";
import { checkOnline } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { setRealtimeConnectionMessage } from "#ui/core/store/sharedSlice.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { sessionExpired } from "#ui/signin/index.ts";

const followConnection =
  ({ status, message }: AppStatus): AppThunk =>
  (dispatch) => {
    const isConnecting = status === "sync-starting" || status === "sync-connecting";
    dispatch(setRealtimeConnectionMessage(isConnecting ? message || "Connecting to server…" : null));
    // The socket is the first to notice a server that goes or comes back while the network stays as it is.
    void checkOnline();
  };

/** Follows the real-time connection, the end of the sign-in and the end of the program. */
export function useAppStatus(): { isClosing: boolean } {
  const dispatch = useAppDispatch();
  const [isClosing, setIsClosing] = useState(false);

  useEffect(() => {
    function handle(event: AppStatus | null) {
      if (event?.status === "shutting-down") setIsClosing(true);
      else if (event?.status === "session-expired") dispatch(sessionExpired(event.message));
      else if (event) dispatch(followConnection(event));
    }
    // The back end starts before the page, so its latest status may have been sent already.
    bridge.ele.getAppStatus().then(handle, () => {});
    return bridge.ele.onAppStatus(handle);
  }, [dispatch]);

  return { isClosing };
}
