import { Box } from "@mantine/core";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PartyPicker } from "#ui/parties/index.ts";
import { chooseParty, showPartyPicker } from "../engine/actions.ts";
import { focusProductSearch } from "../keys/focus.ts";

/** Changes the bill's customer. It closes on a choice, and when it is left without a text that it refuses. */
export function CustomerPicker({ id }: { id: string }) {
  const dispatch = useAppDispatch();
  const close = () => dispatch(showPartyPicker(false));
  return (
    <Box flex={1} maw={360} onBlur={({ target }) => target.dataset.refused || close()}>
      <PartyPicker
        id={id}
        autoFocus
        aria-label={translate("Search customer")}
        placeholder={translate("Search customer")}
        value={null}
        onChange={(party) => {
          if (party) dispatch(chooseParty(party.id));
          close();
          focusProductSearch();
        }}
      />
    </Box>
  );
}
