/** Scrolls no further than it takes to show the element. As a `ref`, it follows the chosen item of a list. */
export function keepInView(element: Element | null): void {
  element?.scrollIntoView({ block: "nearest" });
}
