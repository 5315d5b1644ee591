/*
 * Starts the UI: applies the branding and the input helpers, creates the React root, then builds
 * the store from the features' slices and draws the app in it. The root comes before the store,
 * because making the store may have to report trouble on the screen.
 */
import "./core/theme/styles.ts";
import { MantineProvider } from "@mantine/core";
import { createRoot } from "react-dom/client";
import { Provider } from "react-redux";
import { App } from "./App.tsx";
import { applyBranding } from "./core/branding/edition.ts";
import { aimClicks } from "./core/kit/clicks.ts";
import { followEntries } from "./core/kit/fields/openAtEnter.ts";
import { leaveKeysToInputMethods } from "./core/kit/inputMethods.ts";
import { LoadingState } from "./core/kit/states.tsx";
import { keepTappedTips } from "./core/kit/tips.ts";
import { createPersistedStore } from "./core/store/persistence.ts";
import { theme } from "./core/theme/theme.ts";
import { features } from "./features.ts";

applyBranding(document);
leaveKeysToInputMethods();
aimClicks();
keepTappedTips();
followEntries();
const root = createRoot(document.getElementById("root") as HTMLElement);

/**
 * Drawn while no store exists yet, so it may use nothing that needs one. The later render on the
 * same root replaces it.
 */
function showStorageTrouble() {
  root.render(
    <MantineProvider theme={theme} forceColorScheme="light">
      <LoadingState message="Your sign-in cannot be read from the disk yet. Trying again…" />
    </MantineProvider>,
  );
}

const slices = features.flatMap((feature) => feature.slices ?? []);
const store = await createPersistedStore(slices, showStorageTrouble);
root.render(
  <Provider store={store}>
    <App />
  </Provider>,
);
