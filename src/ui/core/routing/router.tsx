/*
 * Builds the app's hash router from the route lists of the features. A route's `frame` decides
 * which guard it sits behind and whether `Layout` surrounds it. `Root` stays mounted above them
 * all, so dialogs, toasts and residents outlast a change of screen. A screen's code loads when its
 * route is first visited, and `Permitted` then checks access before drawing it.
 */
import { type ComponentType, createElement, Fragment, use, useLayoutEffect } from "react";
import { createHashRouter, Navigate, Outlet, type RouteObject, useLocation } from "react-router";
import { DialogHost } from "../kit/dialogs/openDialog.tsx";
import { ToasterHost } from "../kit/notify.tsx";
import { useLanguage } from "../settings/useLanguage.ts";
import { type Feature, type FeatureRoute, FeaturesContext } from "./feature.ts";
import { Landing, Permitted, ProtectedRoute, SignedIn } from "./guards.tsx";
import { listenAheadOfRouter } from "./heldAddress.ts";
import { useGuardedNavigation } from "./useNavigationGuard.ts";

function Root() {
  // The address changes at once and the screen a moment later; this tells from outside which one is drawn.
  const { pathname } = useLocation();
  useLayoutEffect(() => {
    document.documentElement.dataset.screen = pathname;
  }, [pathname]);
  useGuardedNavigation();
  const language = useLanguage();
  // Without a language nothing is drawn, not even the current screen.
  if (language === null) return null;

  // `use` may follow an early return, which other hooks may not.
  const residents = use(FeaturesContext).map(({ Resident }) => Resident && createElement(Resident));
  // Texts are looked up while drawing.
  return createElement(Fragment, { key: language }, <Outlet />, <DialogHost />, <ToasterHost />, ...residents);
}

function FreshScreen({ Screen }: { Screen: ComponentType }) {
  // Each navigation brings a new location key, even to the same address, so the screen remounts
  // with empty state.
  return <Screen key={useLocation().key} />;
}

function toRouteObject(route: FeatureRoute): RouteObject {
  return {
    path: route.path,
    handle: { startsAfresh: route.startsAfresh },
    async lazy() {
      const { default: Screen } = await route.screen();
      // The key gives each route its own state, even where several routes share one screen.
      const element = (
        <Permitted access={route}>
          {route.startsAfresh ? <FreshScreen Screen={Screen} /> : <Screen key={route.path} />}
        </Permitted>
      );
      return { element };
    },
  };
}

export function createAppRouter(features: Feature[], Layout: ComponentType, ErrorBoundary: ComponentType) {
  const routes = features.flatMap((feature) => feature.routes ?? []);
  // Routes that name no frame match `framed(undefined)` and land inside `Layout`.
  const framed = (frame: FeatureRoute["frame"]) => routes.filter((route) => route.frame === frame).map(toRouteObject);

  // Called after the router, it could no longer stop a popstate from reaching it.
  listenAheadOfRouter();
  return createHashRouter([
    {
      Component: Root,
      ErrorBoundary,
      HydrateFallback: () => null,
      children: [
        { index: true, Component: Landing },
        ...framed("open"),
        { Component: SignedIn, children: framed("signedIn") },
        {
          Component: ProtectedRoute,
          children: [...framed("window"), { Component: Layout, children: framed(undefined) }],
        },
        { path: "*", element: <Navigate to="/" replace /> },
      ],
    },
  ]);
}
