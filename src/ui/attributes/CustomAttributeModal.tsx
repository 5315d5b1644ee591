/*
 * Creates an attribute definition, or edits the one it is given. The form starts from that
 * definition or from defaults, and its current type decides whether the options are shown. `save`
 * validates, dispatches the create or the edit action and waits for it, then notifies and closes.
 * The type is locked for an existing definition.
 */
import { Checkbox, Select, Textarea, TextInput } from "@mantine/core";
import { isNotEmpty, useForm } from "@mantine/form";
import { attributeResources, attributeTypes, type CustomAttributeDefinition } from "#shared/customAttributes.ts";
import { errorMessage } from "#shared/errors.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { FormDialog } from "#ui/core/kit/dialogs/FormDialog.tsx";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { type AttributeFields, createAttribute, editAttribute } from "./store.ts";

/**
 * The options field is shown for these types alone. Switching to another type hides it but leaves
 * its text in the form values, so it is back after switching again.
 */
const typesWithChoices = ["select", "checkbox", "radio"];

export function CustomAttributeModal({
  definition,
  onClose,
}: {
  /**
   * Left out for a new attribute; its presence also decides the title, the locked type and the
   * success message.
   */
  definition?: CustomAttributeDefinition;
  onClose(): void;
}) {
  const dispatch = useAppDispatch();
  const form = useForm<AttributeFields>({
    initialValues: {
      name: definition?.name ?? "",
      type: definition?.type ?? "text",
      options: definition?.options ?? "",
      resource: definition?.resource ?? "",
      is_active: isFlagOn(definition?.is_active),
    },
    validate: { name: isNotEmpty(translate("Please enter a name")) },
  });

  async function save() {
    // The name is the only field checked. `validate` also puts the message at the field, so
    // nothing more is needed here.
    if (form.validate().hasErrors) return;
    if (definition) {
      // Worked out against the values the form opened with. `editAttribute` lays the result over
      // the definition as the server then holds it, so a field left out of `changes` keeps the
      // server's value.
      const changes = changedFields(form.getInitialValues(), form.values, ["type", "options"]);
      await dispatch(editAttribute({ id: definition.id, changes })).unwrap();
    } else {
      // `unwrap` turns a failed action into a rejection. The new error puts a translated lead
      // before the message and keeps the first error as its `cause`.
      await dispatch(createAttribute(form.values))
        .unwrap()
        .catch((error) =>
          Promise.reject(
            new Error(`${translate("Failed to create attribute: ")}${errorMessage(error)}`, { cause: error }),
          ),
        );
    }
    // Both branches throw on failure, so the notice and the close follow only a successful
    // request, and a failed one leaves the dialog open with what was typed.
    notify.success(definition ? "Attribute updated successfully!" : "Attribute created successfully!");
    onClose();
  }

  return (
    <FormDialog
      title={definition ? "Edit Attribute" : "Create Attribute"}
      isDirty={form.isDirty()}
      onSubmit={save}
      onClose={onClose}
    >
      <TextInput label={translate("Name")} withAsterisk data-autofocus {...form.getInputProps("name")} />
      <Select
        label={translate("Type")}
        data={translateOptions(attributeTypes)}
        disabled={Boolean(definition)}
        description={definition && translate("Attribute type cannot be changed after creation.")}
        {...form.getInputProps("type")}
      />
      {typesWithChoices.includes(form.values.type) && (
        <Textarea
          label={translate("Options")}
          placeholder={translate("Enter options separated by commas")}
          rows={3}
          {...form.getInputProps("options")}
        />
      )}
      <Select
        label={translate("Resource")}
        placeholder={translate("Select Resource")}
        data={translateOptions(attributeResources)}
        {...form.getInputProps("resource")}
      />
      <Checkbox label={translate("Is Active")} {...form.getInputProps("is_active", { type: "checkbox" })} />
    </FormDialog>
  );
}
