import { use, useCallback } from "react";
import { matchPath } from "react-router";
import { selectMayAccess } from "../session/selectors.ts";
import { useAppSelector } from "../store/hooks.ts";
import { FeaturesContext } from "./feature.ts";

/** Tells whether a path has a screen that this user may open. Links to other features show only when it has. */
export function useMayOpen(): (path: string) => boolean {
  const features = use(FeaturesContext);
  const mayAccess = useAppSelector(selectMayAccess);
  return useCallback(
    (path) =>
      features.some(({ routes }) => routes?.some((route) => matchPath(`/${route.path}`, path) && mayAccess(route))),
    [features, mayAccess],
  );
}
