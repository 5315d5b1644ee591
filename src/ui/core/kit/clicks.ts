/** A hand that keeps still moves the mouse by no more than this, in pixels. */
const TREMOR = 4;
const DOUBLE_CLICK_MS = 250;

/** The press whose click is still to come. */
let pressed: MouseEvent | undefined;
let pressedAt = 0;
let isQuick = false;
/** What the first press of a double click hit. */
let firstHit: Element | null = null;
let isStray = false;

/** Whether a click is the second of a double click. The browser also counts slower ones as one multiple click. */
export const isSecondClick = ({ detail }: { detail: number }) => detail > 1 && isQuick;

/** The button at a place, or else the screen, dialog or list. The menu beside the screens is in none. */
const hitBy = (place: EventTarget | null) =>
  place instanceof Element ? place.closest("button, main > *, [data-portal] > *, [role=listbox]") : null;

/** Whether a place opens something and closes it again. */
const isToggle = (place: EventTarget | null) =>
  place instanceof Element && place.closest("[aria-haspopup], [aria-expanded]") !== null;

/**
 * Sends each click to what was pressed. The press leaves a field, which may then show a fault or add a row, and the browser
 * would click on whatever lies under the mouse once its button is up. The second click of a double click counts only on what
 * the first one hit, which may have uncovered or opened something else, and does not close again what that has opened.
 */
export function aimClicks(): void {
  function note(event: MouseEvent) {
    pressed = event;
    isQuick = event.timeStamp - pressedAt < DOUBLE_CLICK_MS;
    pressedAt = event.timeStamp;
    const hit = hitBy(event.target);
    if (!isSecondClick(event)) firstHit = hit;
    isStray = hit !== firstHit || (isSecondClick(event) && isToggle(event.target));
  }

  function aim(event: MouseEvent) {
    const press = pressed;
    // A label passes its click on to its field.
    pressed = undefined;
    // Keys click too, also after a press that was dragged out of the window.
    if (!press?.target || event.detail === 0) return;
    if (isStray) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    if (press.target === event.target) return;
    if (Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) > TREMOR) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    press.target.dispatchEvent(new PointerEvent("click", event));
  }

  window.addEventListener("mousedown", note, { capture: true });
  window.addEventListener("click", aim, { capture: true });
}
