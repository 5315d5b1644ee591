/*
 * Lists the attribute definitions in a table, with buttons to create, edit and delete them. The
 * rows come from the kept list in the store, so those already held can be shown before a new read
 * ends. `refresh` reads the list again when the page mounts and when its button is clicked. The
 * modal and the delete button change the list through the store's actions, not through state on
 * this page.
 */
import { Badge } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import { useCallback, useEffect } from "react";
import { attributeResources, type CustomAttributeDefinition as Definition } from "#shared/customAttributes.ts";
import { errorMessage } from "#shared/errors.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { CreateButton, DeleteButton, IconButton, RefreshButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { OfflineOverlay } from "#ui/core/kit/page/OfflineOverlay.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { actionsColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { checkOnline } from "#ui/core/server/online.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { CustomAttributeModal } from "./CustomAttributeModal.tsx";
import { attributes, deleteAttribute } from "./store.ts";

/**
 * `openDialog` supplies `close`, which the modal gets as its `onClose` and calls itself after a
 * successful save.
 */
const openAttribute = (definition?: Definition) =>
  openDialog((close) => <CustomAttributeModal definition={definition} onClose={close} />);

/**
 * Defined outside the component, so that the table receives the same array on each render.
 */
const columns = [
  textColumn<Definition>("#", (item) => item.id, { width: 60 }),
  textColumn<Definition>("Attribute Name", (item) => item.name),
  textColumn<Definition>("Type", (item) => item.type),
  textColumn<Definition>("Options", (item) => item.options),
  textColumn<Definition>("Resource", (item) => labelOf<string>(attributeResources, item.resource)),
  textColumn<Definition>("Active", (item) => Number(isFlagOn(item.is_active)), {
    // The column's value is 1 or 0, whatever form the stored flag has; the badge is only how the
    // cell shows it.
    cell: ({ is_active }) =>
      isFlagOn(is_active) ? (
        <Badge color="green">{translate("Active")}</Badge>
      ) : (
        <Badge color="red">{translate("Inactive")}</Badge>
      ),
  }),
  actionsColumn<Definition>(
    (item) => (
      <>
        <IconButton label="Edit" icon={IconPencil} onClick={() => openAttribute(item)} />
        <DeleteButton action={() => deleteAttribute(item.id)} message="Attribute deleted successfully!" />
      </>
    ),
    "Actions",
  ),
];

export default function CustomAttributesPage() {
  const dispatch = useAppDispatch();
  const table = useTable(useAppSelector(attributes.select), columns);

  // `useCallback` keeps the function the same between renders. Without it the effect below would
  // run after each render, and a fetch that changes the list would lead to the next one.
  const refresh = useCallback(async () => {
    // While offline it stops here without a notice, and the rows already in the store stay as they
    // are.
    if (!(await checkOnline())) return;
    // `unwrap` makes a failed fetch reject, and the catch turns that into a notice. Neither the
    // effect nor the button has to handle an error from `refresh`.
    await dispatch(attributes.fetch())
      .unwrap()
      .catch((error) => notify.error(errorMessage(error)));
  }, [dispatch]);
  // An effect may return only a cleanup function or undefined, so `void` drops the promise.
  useEffect(() => void refresh(), [refresh]);

  return (
    <Page
      title="Custom Attributes"
      beside={<RefreshButton onClick={refresh} />}
      actions={<CreateButton label="New Attribute" onClick={openAttribute} />}
    >
      <OfflineOverlay>
        <DataTable
          pageSize={30}
          label="Custom Attributes"
          table={table}
          empty="No attributes found. Please add new attributes."
          fill
        />
      </OfflineOverlay>
    </Page>
  );
}
