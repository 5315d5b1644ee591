/*
 * Opens the dialog for a new party and announces it, if saved, before closing.
 */
import { announceCreated } from "./openPartyDialog.tsx";
import { PartyDialog } from "./PartyDialog.tsx";

export default function QuickAddParty({ onClose }: { onClose(): void }) {
  return (
    <PartyDialog
      onClose={(saved) => {
        announceCreated(saved);
        onClose();
      }}
    />
  );
}
