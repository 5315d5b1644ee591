/*
 * Mounts the interface: the theme on the outside, then the crash guard, the tour gate, the feature
 * context and the router. The guard encloses the gate as well as the routes, and the same
 * `features` list feeds both the router and the context.
 */
import { MantineProvider } from "@mantine/core";
import { RouterProvider } from "react-router";
import { FeaturesContext } from "./core/routing/feature.ts";
import { createAppRouter } from "./core/routing/router.tsx";
import { theme } from "./core/theme/theme.ts";
import { features } from "./features.ts";
import { TourGate } from "./signin/index.ts";
import { CrashGuard, RouteCrashFallback } from "./workspace/CrashFallback.tsx";
import { MainLayout } from "./workspace/MainLayout.tsx";

/**
 * Built once as the module loads, so that another render of `App` keeps the router and the place
 * it is at.
 */
const router = createAppRouter(features, MainLayout, RouteCrashFallback);

export function App() {
  return (
    <MantineProvider theme={theme} forceColorScheme="light">
      <CrashGuard>
        <TourGate>
          <FeaturesContext value={features}>
            <RouterProvider router={router} />
          </FeaturesContext>
        </TourGate>
      </CrashGuard>
    </MantineProvider>
  );
}
