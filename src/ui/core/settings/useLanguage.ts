import { useWindowEvent } from "@mantine/hooks";
import { useEffect, useRef, useState } from "react";
import { useLocation } from "react-router";
import { chooseLanguage } from "#ui/i18n/index.ts";
import { windowGuards } from "../routing/unsavedWork.ts";
import { useAppSelector } from "../store/hooks.ts";
import { selectSettings } from "./selectors.ts";

/**
 * Follows the business's language. Gives the code whose catalogue is in use, or null until the first has loaded. A new one
 * draws every screen afresh, so where something may have been typed it waits for the next screen, unless it was chosen here.
 */
export function useLanguage(): string | null {
  const wanted = useAppSelector((state) => selectSettings(state).language || "en");
  const { pathname } = useLocation();
  const [loaded, setLoaded] = useState<string | null>(null);
  const drawn = useRef<string>(undefined);

  function take() {
    void chooseLanguage(wanted).finally(() => {
      document.documentElement.lang = wanted;
      setLoaded(wanted);
    });
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: it takes the language that is wanted
  useEffect(() => {
    if (drawn.current !== pathname || windowGuards.size === 0) take();
    drawn.current = pathname;
  }, [wanted, pathname]);
  // The browser's own event, used as a signal of ours: the page on which the language is chosen sends it.
  useWindowEvent("languagechange", take);
  return loaded;
}
