import { useWindowEvent } from "@mantine/hooks";
import { isDialogOpen } from "#ui/core/kit/dialogs/Dialog.tsx";
import { chordOf } from "#ui/core/kit/page/chords.ts";

const isDialog = (target: EventTarget) => target instanceof Element && target.role === "dialog";

/**
 * Binds keys by their chord, also inside fields. Under a dialog they do nothing, but the window still does not get
 * them: its F5 or Ctrl+W would throw the open bills away. A key that is held down acts once. `uncover` may put a dialog
 * away for a key, and then answers true.
 */
export function useShortcuts(shortcuts: Record<string, () => unknown>, uncover?: (chord: string) => boolean): void {
  useWindowEvent("keydown", (event) => {
    const chord = chordOf(event);
    const action = shortcuts[chord];
    if (!action) return;
    // A dialog that has just closed on this key is no longer counted as open.
    const isForDialog = (isDialogOpen() || event.composedPath().some(isDialog)) && !uncover?.(chord);
    if (isForDialog && chord.includes("Arrow")) return;
    event.preventDefault();
    if (!isForDialog && !event.repeat) action();
  });
}
