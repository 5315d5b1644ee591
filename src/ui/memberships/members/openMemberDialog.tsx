import type { MemberRow } from "#shared/records/index.ts";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { MemberDialog, type MemberDialogOptions } from "./form/MemberDialog.tsx";

/** Creates or edits a member and says so. Resolves with the saved member, or with nothing when cancelled. */
export const openMemberDialog = (options: MemberDialogOptions = {}) =>
  openDialog<MemberRow>((close) => <MemberDialog {...options} onClose={close} />);
