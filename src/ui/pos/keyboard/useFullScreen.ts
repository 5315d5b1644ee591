import { useEffect } from "react";
import { useShortcuts } from "../keys/useShortcuts.ts";

/** The keyboard lock hands the page the keys that the window keeps for itself, such as Ctrl+W and full screen's Escape. */
const { keyboard } = navigator as { keyboard?: { lock(codes: string[]): Promise<void>; unlock(): void } };

// A browser may refuse any of these, and the screen works as well without them.
const ignore = () => {};
const enter = () => document.fullscreenElement || document.documentElement.requestFullscreen().catch(ignore);
const leave = () => document.fullscreenElement && document.exitFullscreen().catch(ignore);

function toggle() {
  if (!document.fullscreenElement) document.addEventListener("fullscreenchange", enter);
  else document.removeEventListener("fullscreenchange", enter);
  return leave() || enter();
}

/**
 * Keeps the page in full screen while the counter is open, unless the cashier leaves it with F11. A browser without the
 * lock would take the counter's Escape there, so it stays a window.
 */
export function useFullScreen(): void {
  useShortcuts(keyboard ? { F11: toggle } : {});

  useEffect(() => {
    if (!keyboard) return;
    const wasFullScreen = document.fullscreenElement !== null;
    keyboard.lock(["Escape", "KeyN", "KeyW"]).catch(ignore);
    document.addEventListener("fullscreenchange", enter);
    void enter();
    return () => {
      document.removeEventListener("fullscreenchange", enter);
      keyboard.unlock();
      if (!wasFullScreen) void leave();
    };
  }, []);
}
