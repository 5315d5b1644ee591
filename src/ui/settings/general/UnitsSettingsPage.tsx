/*
 * Lets the user tick the units that the business works with. Each tick goes through `choose`,
 * which holds on to the default units, and an empty list is refused on Save.
 */
import { Checkbox } from "@mantine/core";
import { defaultUnitCodes, parseUnitCodes, unitQuantityCodes } from "#ui/catalogue/index.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { SettingsPage } from "../frame/SettingsPage.tsx";
import { useSettingsForm } from "../frame/useSettingsForm.ts";

export default function UnitsSettingsPage() {
  const { form, page } = useSettingsForm({
    seed: (settings) => ({ units: parseUnitCodes(settings.units) }),
    // Throwing ends the save before anything is sent. `choose` guards only default units that are
    // ticked, so a list without them could otherwise be emptied and saved.
    complete(changes, { units }) {
      if (units.length === 0) throw new Error("At least one unit must be selected");
      return changes;
    },
    success: "Units Updated Successfully",
    failure: "Failed to update units",
  });

  // Refuses a new list that lacks a default unit which is ticked now; a default that was not
  // ticked does not block other edits. On refusal the form keeps its old list, so the box stays
  // ticked.
  function choose(units: string[]) {
    const dropsDefault = defaultUnitCodes.some((code) => form.values.units.includes(code) && !units.includes(code));
    if (dropsDefault) notify.error("Do not unselect the default unit");
    else form.setValues({ units });
  }

  return (
    <SettingsPage title="Units" {...page}>
      <Checkbox.Group value={form.values.units} onChange={choose}>
        <div style={{ columns: 3 }}>
          {unitQuantityCodes.map(({ value, label }) => (
            <Checkbox
              key={value}
              value={value}
              label={`${value} - ${label}`}
              pb="sm"
              style={{ breakInside: "avoid" }}
            />
          ))}
        </div>
      </Checkbox.Group>
    </SettingsPage>
  );
}
