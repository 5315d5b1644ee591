export { BusinessSwitchToggle } from "./account/BusinessSwitchToggle.tsx";
export { deviceTerminal } from "./devices/terminals.ts";
export { deleteSampleData, installSampleData } from "./sampleData/sampleDataSlice.ts";
export { refreshFromServer } from "./session/checks.ts";
export { logoutLocally, sessionExpired } from "./session/signOut.ts";
export { TourGate } from "./tour/TourGate.tsx";
