/*
 * Gives a role id its translated name; an unlisted id looks up an empty text.
 */
import type { RoleId } from "#shared/records/staff.ts";
import { translate } from "#ui/i18n/index.ts";

const roleLabels: Record<RoleId, string> = { 1: "owner", 2: "admin", 3: "staff" };

export const roleName = (role: RoleId) => translate(roleLabels[role] ?? "");
