export { BusinessSwitchToggle } from "./account/BusinessSwitchToggle.tsx";
export { deleteSampleData, installSampleData } from "./sampleData/sampleDataSlice.ts";
export { logoutLocally, sessionExpired } from "./session/signOut.ts";
export { TourGate } from "./tour/TourGate.tsx";
