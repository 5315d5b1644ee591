import { useEffect, useState } from "react";
import { chooseLanguage } from "#ui/i18n/index.ts";
import { useAppSelector } from "../store/hooks.ts";
import { selectSettings } from "./selectors.ts";

/** Follows the business's language. Gives the code whose catalogue is in use, or null until the first has loaded. */
export function useLanguage(): string | null {
  const wanted = useAppSelector((state) => selectSettings(state).language || "en");
  const [loaded, setLoaded] = useState<string | null>(null);
  useEffect(() => {
    void chooseLanguage(wanted).finally(() => {
      document.documentElement.lang = wanted;
      setLoaded(wanted);
    });
  }, [wanted]);
  return loaded;
}
