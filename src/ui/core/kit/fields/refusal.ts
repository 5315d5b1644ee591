/** The properties of a field whose text cannot be taken. The text stays on show, and `requireTakenTexts` stops the save. */
export const refusing = (fault: string | null) => ({ "data-refused": fault ?? undefined });

/** Throws what a field of the form refuses: without its text, something else than what is on show would be saved. */
export function requireTakenTexts(form: ParentNode = document): void {
  const field = form.querySelector<HTMLElement>("[data-refused]");
  if (!field) return;
  field.focus();
  throw new Error(field.dataset.refused);
}
