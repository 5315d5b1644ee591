import { memo, use } from "react";
import { matchPath, useLocation } from "react-router";
import { FeaturesContext, type ScreenAddition } from "../../routing/feature.ts";

/** What the features add to the open screen in one place. */
export const Additions = memo(function Additions({ place }: Pick<ScreenAddition, "place">) {
  const { pathname } = useLocation();
  return use(FeaturesContext)
    .flatMap(({ additions = [] }) => additions)
    .filter((addition) => addition.place === place && matchPath(addition.path, pathname))
    .map(({ path, Component }) => <Component key={path} />);
});
