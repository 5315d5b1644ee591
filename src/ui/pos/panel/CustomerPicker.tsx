import { Box } from "@mantine/core";
import { enterField } from "#ui/core/kit/fields/leadOn.ts";
import { wasRefused } from "#ui/core/kit/fields/refusal.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { PartyPicker } from "#ui/parties/index.ts";
import { chooseParty, editCounter, keepingTexts, openTab, showPartyPicker } from "../engine/actions.ts";
import { changeTab } from "../engine/tabs.ts";
import { focusProductSearch } from "../keys/focus.ts";

const SEARCH_ID = "pos-party-picker";
const findSearch = () => document.querySelector<HTMLInputElement>(`#${SEARCH_ID}`);

/** Opens the search for the customer, or leads back to what was typed there by halves. A press on its link may also close it. */
export const askForCustomer =
  (closesEmpty = false): AppThunk =>
  (dispatch) => {
    const search = findSearch();
    dispatch(showPartyPicker(!closesEmpty || search?.value !== ""));
    enterField(search);
    // The press on a link has closed its list.
    search?.click();
  };

const keepHalfName = (halfName: string) =>
  editCounter((counter) => changeTab(counter, counter.activeTabId, (tab) => ({ ...tab, halfName })));

/** Opens the next customer's bill, also while this one's name is typed by halves. */
export const openNext = (): AppThunk => (dispatch) => {
  const search = findSearch();
  const typed = search?.value.trim();
  function open() {
    if (typed) dispatch(keepHalfName(typed));
    // Otherwise, the name is still in its field.
    if (!dispatch(openTab()) && typed) dispatch(keepHalfName(""));
  }
  dispatch(keepingTexts(open, search));
};

/** Changes the bill's customer. It closes on a choice, and when it is left without a text that it refuses. */
export function CustomerPicker() {
  const dispatch = useAppDispatch();
  const close = () => dispatch(showPartyPicker(false));
  return (
    <Box
      flex={1}
      maw={360}
      onBlur={({ target }) => target.dataset.refused || close()}
      onKeyDown={({ key, target }) => {
        // Also from a text that names nobody. Goods that are typed next must not go there, until the save has refused it.
        if (key !== "Enter" || !(target instanceof HTMLElement) || wasRefused(target)) return;
        target.blur();
        focusProductSearch();
      }}
    >
      <PartyPicker
        id={SEARCH_ID}
        autoFocus
        aria-label={translate("Search customer")}
        placeholder={translate("Search customer")}
        value={null}
        onChange={(party) => {
          dispatch(keepHalfName(""));
          if (party) dispatch(chooseParty(party.id));
          close();
          focusProductSearch();
        }}
      />
    </Box>
  );
}
