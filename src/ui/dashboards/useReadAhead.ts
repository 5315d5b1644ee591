import { useTimeout } from "@mantine/hooks";
import { use } from "react";
import { readProductsAhead } from "#ui/catalogue/index.ts";
import { FeaturesContext } from "#ui/core/routing/feature.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";

/** Long enough for the dashboard's own reads to come first. */
const PAUSE_MS = 1000;

/** Gets ready for the first sale while the user lingers: the catalogue, and the code of the screens that bill. */
export function useReadAhead(): void {
  const dispatch = useAppDispatch();
  const routes = use(FeaturesContext).flatMap((feature) => feature.routes ?? []);

  function readAhead() {
    dispatch(readProductsAhead());
    // A screen that fails to load says so when it is opened.
    void Promise.allSettled(routes.filter((route) => route.loadsAhead).map((route) => route.screen()));
  }

  useTimeout(readAhead, PAUSE_MS, { autoInvoke: true });
}
