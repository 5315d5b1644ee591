import { ask } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";

const questions = {
  on: {
    title: "Enable GST",
    message: "GST toggled on. This will apply for future transactions. Do you want to continue?",
  },
  off: {
    title: "Disable GST",
    message:
      "When off - GST toggled off. This will not affect past transactions unless edited. Do you want to continue?",
  },
};

/** True, false or nothing, as from `ask`. Whoever switches GST on is told what that leaves to do. */
export async function askToSwitchGst(isOn: boolean, choice?: { cancelLabel: string }): Promise<boolean | undefined> {
  const isSure = await ask({ ...questions[isOn ? "on" : "off"], ...choice, confirmLabel: "Continue" });
  if (isSure && isOn)
    notify.info("Check the tax of everything you sell. What has None still bears no GST.", {
      duration: 10_000,
    });
  return isSure;
}
