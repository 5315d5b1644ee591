import { useEffect } from "react";
import { useShortcuts } from "../keys/useShortcuts.ts";

/** Where it exists, the keyboard lock hands the page the keys that the window keeps for itself, such as Ctrl+W. */
const { keyboard } = navigator as { keyboard?: { lock(codes: string[]): Promise<void>; unlock(): void } };

// A browser may refuse any of these, and the screen works as well without them.
const ignore = () => {};
const enter = () => document.fullscreenElement || document.documentElement.requestFullscreen().catch(ignore);
const leave = () => document.fullscreenElement && document.exitFullscreen().catch(ignore);

/** Keeps the page in full screen while the counter is open, unless the cashier leaves it with F11. */
export function useFullScreen(): void {
  useShortcuts({
    F11() {
      if (!document.fullscreenElement) document.addEventListener("fullscreenchange", enter);
      else document.removeEventListener("fullscreenchange", enter);
      return leave() || enter();
    },
  });

  useEffect(() => {
    const wasFullScreen = document.fullscreenElement !== null;
    keyboard?.lock(["Escape", "KeyN", "KeyW"]).catch(ignore);
    document.addEventListener("fullscreenchange", enter);
    void enter();
    return () => {
      document.removeEventListener("fullscreenchange", enter);
      keyboard?.unlock();
      if (!wasFullScreen) void leave();
    };
  }, []);
}
