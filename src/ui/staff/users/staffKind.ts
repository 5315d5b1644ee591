import type { StaffUser } from "#shared/records/staff.ts";
import type { PickerKind } from "#ui/core/kit/fields/Picker.tsx";

/** How a user appears in a picker. */
export const staffKind: PickerKind<Pick<StaffUser, "zentrova_id" | "name">> = { labelOf: (user) => user.name };
