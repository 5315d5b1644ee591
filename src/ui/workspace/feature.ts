import type { Feature } from "#ui/core/routing/feature.ts";
import { WorkspaceResident } from "./WorkspaceResident.tsx";

export const workspace: Feature = {
  Resident: WorkspaceResident,
};
