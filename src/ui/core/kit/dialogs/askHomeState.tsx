import { stateName, stateOf } from "#shared/gst/states.ts";
import { translate } from "#ui/i18n/index.ts";
import { ask } from "./confirm.tsx";

/**
 * The state of a business decides the kind of GST on every bill, so the user is asked when its GSTIN names another one.
 * Answers the state to save, or undefined when the user goes back to the form.
 */
export async function askHomeState<State extends number | string | null | undefined>(
  gstin: string | null | undefined,
  state: State,
): Promise<{ state: State | number } | undefined> {
  const registered = stateOf({ gstin });
  if (!registered || !Number(state) || Number(state) === registered) return { state };
  const setsState = await ask({
    title: "PLACE OF SUPPLY",
    message: (
      <>
        {translate("Your GSTIN is of another state. Every bill would bear the wrong kind of GST.")}
        <ul>
          <li>
            {translate("GSTIN")}: {stateName(registered)}
          </li>
          <li>
            {translate("PLACE OF SUPPLY")}: {stateName(state)}
          </li>
        </ul>
      </>
    ),
    confirmLabel: "Take the state of the GSTIN",
    cancelLabel: "Save as it is",
  });
  return setsState === undefined ? undefined : { state: setsState ? registered : state };
}
