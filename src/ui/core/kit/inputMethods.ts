/** Leaves the keys that compose a word to its input method. The Enter that ends the word is no Enter of the page. */
export function leaveKeysToInputMethods(): void {
  window.addEventListener("keydown", (event) => event.isComposing && event.stopImmediatePropagation(), {
    capture: true,
  });
}
