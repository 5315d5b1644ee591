/*
 * Lets the user tick the taxes in use, pick the default among them, switch GST, and add, edit or
 * delete taxes. There are two paths: ticks, default and GST wait in the settings form until it is
 * saved, while adding, editing and deleting go to the server at once. The rule that a chosen
 * default stays ticked is kept twice, on each tick and again on saving.
 */
import { Checkbox, Group, Select, SimpleGrid, Title } from "@mantine/core";
import { IconPencil, IconTrash } from "@tabler/icons-react";
import { useEffect } from "react";
import { settingList } from "#shared/records/settings.ts";
import { isFlagOnByDefault } from "#shared/values/flags.ts";
import { cachedTaxList, selectActiveTaxList, type TaxEntry } from "#ui/catalogue/index.ts";
import { CreateButton, IconButton, RefreshButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { SettingsPage } from "../frame/SettingsPage.tsx";
import { SettingToggleRow } from "../frame/SettingToggleRow.tsx";
import { textFlag } from "../frame/seeding.ts";
import { useSettingsForm } from "../frame/useSettingsForm.ts";
import { checkTaxInUse, deleteTax, updateTaxes } from "./actions.ts";
import { askToSwitchGst } from "./askToSwitchGst.ts";
import { TaxDialog } from "./TaxDialog.tsx";

/**
 * Without a tax the dialog adds one; with a tax it edits that one.
 */
const openTax = (tax?: TaxEntry) => openDialog((close) => <TaxDialog tax={tax} onClose={close} />);

/** `chosenDefault` is what the form shows, which may not be saved yet. */
function TaxOption({ tax, chosenDefault }: { tax: TaxEntry; chosenDefault: string }) {
  const dispatch = useAppDispatch();
  // The saved default, which can differ from `chosenDefault` while the form has unsaved changes.
  const { default_tax } = useSettings();

  async function edit() {
    // `unwrap` throws the refusal when the tax is in use or the check itself fails, so the dialog
    // never opens in those cases.
    await dispatch(
      checkTaxInUse({ code: tax.code, refusal: "The tax code is associated with products. You cannot edit this tax." }),
    ).unwrap();
    await openTax(tax);
  }

  async function remove() {
    // Both defaults are protected. If "A" is saved and the form already shows "B", deleting "A"
    // would break the saved settings and deleting "B" those about to be saved.
    if ([default_tax, chosenDefault].includes(tax.code)) throw new Error("Do not delete default tax");
    // Checked before the question, so that nobody confirms a deletion which is then refused.
    await dispatch(
      checkTaxInUse({ code: tax.code, refusal: "This tax is associated with products. You cannot delete this tax." }),
    ).unwrap();
    if (!(await confirmDelete())) return;
    await dispatch(deleteTax(tax.code)).unwrap();
    notify.success("Tax deleted successfully");
  }

  return (
    <Group gap={2} h={32} wrap="nowrap" style={{ breakInside: "avoid" }}>
      <Checkbox value={tax.code} label={translate(tax.label)} mr="xs" />
      {!tax.is_default && <IconButton label="Edit" icon={IconPencil} onClick={edit} />}
      {!tax.is_default && <IconButton label="Delete" icon={IconTrash} color="red" onClick={remove} />}
    </Group>
  );
}

export default function TaxSettingsPage() {
  const dispatch = useAppDispatch();
  const taxList = useAppSelector(selectActiveTaxList);
  const { form, page } = useSettingsForm({
    seed: (settings) => ({
      gst_enable: textFlag(isFlagOnByDefault(settings.gst_enable)),
      tax: settingList(settings.tax),
      default_tax: settings.default_tax ?? "",
    }),
    // The first rule looks for a ticked code among the active taxes, so a saved code that has left
    // the list does not count: "A" ticked with only "B" listed is refused. An empty default passes
    // the second rule.
    complete(changes, { tax, default_tax }) {
      if (!taxList.some(({ code }) => tax.includes(code))) throw new Error("At least one tax must be selected");
      if (default_tax && !tax.includes(default_tax)) throw new Error("Do not unselect the default tax");
      return changes;
    },
    success: "Tax Updated Successfully",
    unchanged: "No changes to update",
  });
  // `void` keeps the promise from being returned, since React takes what an effect returns for its
  // cleanup.
  useEffect(() => void dispatch(cachedTaxList.fetch()), [dispatch]);

  // Changes only the form, and only on a clear yes: false and undefined both leave the switch as
  // it was.
  async function switchGst(isOn: boolean) {
    if (await askToSwitchGst(isOn)) form.setValues({ gst_enable: textFlag(isOn) });
  }

  // Refuses only the tick that takes the default away. If the default "A" was already missing from
  // ["B"], ticking "C" still goes through and gives ["B", "C"].
  function tick(tax: string[]) {
    const { default_tax, tax: before } = form.values;
    if (before.includes(default_tax) && !tax.includes(default_tax)) notify.error("Do not unselect the default tax");
    else form.setValues({ tax });
  }

  // The tax list is sent on only after the settings were saved; a falsy result of `onSave` ends it
  // there.
  const save = async () => (await page.onSave()) && dispatch(updateTaxes()).unwrap();
  // Only ticked taxes are offered as the default, so the select cannot pick one that `complete`
  // would refuse.
  const ticked = taxList.filter(({ code }) => form.values.tax.includes(code));
  return (
    <SettingsPage title="Tax" {...page} onSave={save}>
      <SimpleGrid cols={2} spacing="xl">
        <SettingToggleRow
          label="GST"
          description="This toggle switches GST calculation globally. It'll always apply for future transactions and past ones will remain the same unless edited."
          value={form.values.gst_enable}
          onChange={switchGst}
        />
        <Select
          label={translate("Default Tax")}
          nothingFoundMessage={translate("No Tax options")}
          data={ticked.map(({ code, label }) => ({ value: code, label: translate(label) }))}
          {...form.getInputProps("default_tax")}
        />
      </SimpleGrid>
      <Group gap="xs">
        <Title order={2} size="h3">
          {translate("Active Tax Options")}
        </Title>
        <RefreshButton onClick={() => dispatch(cachedTaxList.fetch()).unwrap()} />
        <Group ml="auto">
          <CreateButton label="Add" onClick={openTax} />
        </Group>
      </Group>
      <Checkbox.Group value={form.values.tax} onChange={tick} mt="-sm">
        <div style={{ columns: 2 }}>
          {taxList.map((tax) => (
            <TaxOption key={tax.code} tax={tax} chosenDefault={form.values.default_tax} />
          ))}
        </div>
      </Checkbox.Group>
    </SettingsPage>
  );
}
