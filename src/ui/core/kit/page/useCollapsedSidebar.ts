import { useLayoutEffect } from "react";
import { useStore } from "react-redux";
import { changeToggleShow } from "../../store/sharedSlice.ts";
import type { RootState } from "../../store/store.ts";

/** For a screen that needs the width. The sidebar is handed back as it was found. */
export function useCollapsedSidebar(): void {
  const store = useStore<RootState>();
  useLayoutEffect(() => {
    const wasCollapsed = store.getState().sharedSlice.isToggleShow;
    store.dispatch(changeToggleShow(true));
    return () => void store.dispatch(changeToggleShow(wasCollapsed));
  }, [store]);
}
