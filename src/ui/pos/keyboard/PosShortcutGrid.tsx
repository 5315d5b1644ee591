/*
 * Shows the counter's shortcuts as a list at the foot of the screen. It is for display only: the
 * keys are handled elsewhere, so an entry changed here changes the text and not what the key does.
 */
import { memo } from "react";
import { translate } from "#ui/i18n/index.ts";
import classes from "./keyboard.module.css";

/**
 * Each `key` also serves as the React key of its entry and has to be unique. `group` reaches the
 * stylesheet as `data-group`. The labels stay untranslated here, because this table is built once,
 * as the module loads.
 */
const posShortcuts = [
  { key: "F2", label: "Party", group: "function" },
  { key: "F3", label: "Product", group: "function" },
  { key: "F5", label: "Cash", group: "function" },
  { key: "F6", label: "Card", group: "function" },
  { key: "F7", label: "UPI", group: "function" },
  { key: "Ctrl+S", label: "Save", group: "save" },
  { key: "Ctrl+Enter", label: "Save & New", group: "save" },
  { key: "Ctrl+P", label: "Print Preview", group: "save" },
  { key: "Alt+D", label: "Toggle Discount", group: "alert" },
  { key: "Alt+Shift+E", label: "Toggle Global Price Edit", group: "alert" },
  { key: "Alt+E", label: "Toggle Row Price Edit", group: "alert" },
  { key: "Del", label: "Delete Row", group: "alert" },
  { key: "Esc", label: "Back to search", group: "alert" },
  { key: "Tab", label: "Quantity", group: "navigation" },
  { key: "Enter", label: "Next item", group: "navigation" },
  { key: "Up / Down", label: "Move Rows", group: "navigation" },
  { key: "Ctrl+[Left/Right]", label: "Switch Tab", group: "navigation" },
  { key: "Ctrl+Shift+[Left/Right]", label: "Prev / Next Tab", group: "navigation" },
];

/** The entries wrap rather than being cut off: a small screen, or a longer language, still shows them all. */
export const PosShortcutGrid = memo(function PosShortcutGrid() {
  // Translated while drawing. Without props, the memo spares the list the redraws of the screen
  // around it.
  return (
    <ul className={classes.shortcuts} aria-label={translate("Keyboard shortcuts")}>
      {posShortcuts.map(({ key, label, group }) => (
        <li key={key} data-group={group}>
          <kbd>{key}</kbd> {translate(label)}
        </li>
      ))}
    </ul>
  );
});
