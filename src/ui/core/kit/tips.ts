/** For the tip that only names its button. After a tap it would stay, also over what the button has opened. */
export const onlyNames = { events: { hover: true, focus: false, touch: false } };

/**
 * Keeps a tip that a tap has opened until the next tap elsewhere. The browser moves the mouse to what was tapped, and at
 * once back to its old place. A mouse that a hand moves away is announced as a pointer first.
 */
export function keepTappedTips(): void {
  let isTouch = false;
  function note({ pointerType }: PointerEvent) {
    isTouch = pointerType === "touch";
  }
  function keep(event: MouseEvent) {
    if (isTouch) event.stopImmediatePropagation();
  }
  window.addEventListener("pointerout", note, { capture: true });
  window.addEventListener("mouseleave", keep, { capture: true });
}
