import { useEffect, useState } from "react";
import { useLocation } from "react-router";
import { chooseLanguage } from "#ui/i18n/index.ts";
import { isHeld, windowGuards } from "../routing/unsavedWork.ts";
import { useAppSelector } from "../store/hooks.ts";
import { selectSettings } from "./selectors.ts";

/**
 * Follows the business's language. Gives the code whose catalogue is in use, or null until the first has loaded. A new one
 * draws every screen afresh, so it waits for the next screen while this one holds unsaved work.
 */
export function useLanguage(): string | null {
  const wanted = useAppSelector((state) => selectSettings(state).language || "en");
  const { pathname } = useLocation();
  const [loaded, setLoaded] = useState<string | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the next screen may take up what this one could not
  useEffect(() => {
    if (isHeld(windowGuards)) return;
    void chooseLanguage(wanted).finally(() => {
      document.documentElement.lang = wanted;
      setLoaded(wanted);
    });
  }, [wanted, pathname]);
  return loaded;
}
