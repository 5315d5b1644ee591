import type { MessageBox, SaveDialog } from "../../shell.ts";
import { element, layer } from "./layer.ts";

/** Answers the index of the pressed button, or null when the dialog was dismissed. */
function ask(title: string, content: HTMLElement, labels: string[], defaultId = 0): Promise<number | null> {
  const buttons = labels.map((label, index) =>
    element("button", { value: String(index), className: index === defaultId ? "default" : "" }, label),
  );
  const form = element(
    "form",
    { method: "dialog" },
    element("h2", {}, title),
    content,
    element("div", { className: "buttons" }, ...buttons),
  );
  const dialog = layer.appendChild(element("dialog", { ariaLabel: title }, form));
  // Keys pressed here are not the page's shortcuts.
  dialog.onkeydown = (event) => event.stopPropagation();
  if (labels.length === 0) {
    dialog.setAttribute("closedby", "none");
    // Safari does not know that attribute.
    dialog.oncancel = (event) => event.preventDefault();
  }
  dialog.showModal();
  (content.querySelector("input") ?? buttons[defaultId])?.focus();
  return new Promise((resolve) => {
    dialog.onclose = () => {
      dialog.remove();
      resolve(dialog.returnValue ? Number(dialog.returnValue) : null);
    };
  });
}

export async function showMessageBox({ title, message, buttons, defaultId, cancelId }: MessageBox): Promise<number> {
  return (await ask(title, element("p", {}, message), buttons, defaultId)) ?? cancelId;
}

export async function showSaveDialog({ title, defaultPath }: SaveDialog): Promise<string | null> {
  const input = element("input", { value: defaultPath, spellcheck: false });
  const answer = await ask(title, element("label", {}, "Save as", input), ["Save", "Cancel"]);
  return answer === 0 ? input.value.trim() : null;
}

/** Covers the page for good: without the back end, nothing typed into it could be saved. */
export async function showDisconnected(program: string, replaced: boolean): Promise<void> {
  const [title, message] = replaced
    ? [`${program} is open in another window`, "Carry on there, or reload this page to work here."]
    : [`${program} has closed`, "Start the program again to carry on. All that you saved is kept."];
  if (document.readyState === "loading") await new Promise((loaded) => addEventListener("DOMContentLoaded", loaded));
  await ask(title, element("p", {}, message), []);
}
