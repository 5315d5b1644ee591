import { createContext } from "react";

/** Stands for typed work that a move to another screen, or the closing of its dialog, would lose. */
export interface Guard {
  shouldHold(): boolean;
  /** Resolves with whether the user lets the work go. */
  ask(): Promise<boolean>;
}

/** In the order in which they came, so that a dialog's guard follows that of the screen beneath. */
export type Guards = Set<Guard>;

export const windowGuards: Guards = new Set();

/** The guards of the dialog around a component. Who closes it by another way than its own asks them first. */
export const DialogGuards = createContext(windowGuards);

export const isHeld = (guards: Guards) => [...guards].some((guard) => guard.shouldHold());

/** Asks all guards that hold, the topmost first, until the user keeps something. */
export async function askToLeave(guards: Guards): Promise<boolean> {
  for (const guard of [...guards].reverse()) if (guard.shouldHold() && !(await guard.ask())) return false;
  return true;
}
