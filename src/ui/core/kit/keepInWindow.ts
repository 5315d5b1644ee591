/** As the `ref` of a list below its field, ends it where an on-screen keyboard begins, or the window does. */
export function keepInWindow(list: HTMLElement | null): (() => void) | undefined {
  const view = visualViewport;
  if (!list || !view) return;
  const fit = () => {
    const end = view.offsetTop + view.height - 8;
    list.style.maxHeight = `${end - list.getBoundingClientRect().top}px`;
  };
  fit();
  view.addEventListener("resize", fit);
  return () => view.removeEventListener("resize", fit);
}
