import "./core/theme/styles.ts";
import { createRoot } from "react-dom/client";
import { Provider } from "react-redux";
import { PersistGate } from "redux-persist/integration/react";
import { App } from "./App.tsx";
import { applyBranding } from "./core/branding/edition.ts";
import { createPersistedStore } from "./core/store/persistence.ts";
import { features } from "./features.ts";

applyBranding(document);

const { store, persistor } = createPersistedStore(features.flatMap((feature) => feature.slices ?? []));

createRoot(document.getElementById("root") as HTMLElement).render(
  <Provider store={store}>
    <PersistGate persistor={persistor}>
      <App />
    </PersistGate>
  </Provider>,
);
