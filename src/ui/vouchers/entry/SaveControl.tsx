/*
 * Draws the save button of a voucher form and, where a preview is on offer, a menu beside it that
 * switches between previewing and sending at once. Picking from the menu saves nothing: it only
 * sets the mode, which the main button shows as its label and hands to `onSave`.
 */
import { Button, Menu } from "@mantine/core";
import { IconChevronDown } from "@tabler/icons-react";
import { useState } from "react";
import { translate } from "#ui/i18n/index.ts";

const sendLabel = (withPreview: boolean) => (withPreview ? translate("Preview & Send") : translate("Save & Send"));

interface SaveControlProps {
  /** A new sales invoice can be looked over before it is sent. */
  offersPreview?: boolean;
  isSaving: boolean;
  onSave(withPreview: boolean): unknown;
}

export function SaveControl({ offersPreview = false, isSaving, onSave }: SaveControlProps) {
  // The prop only gives the starting mode. Without the offer no menu is drawn, so the mode stays
  // false.
  const [withPreview, setWithPreview] = useState(offersPreview);
  return (
    <Button.Group>
      <Button loading={isSaving} onClick={() => onSave(withPreview)}>
        {offersPreview ? sendLabel(withPreview) : translate("Save")}
      </Button>
      {offersPreview && (
        <Menu position="bottom-end">
          <Menu.Target>
            <Button px={6} ml={1} disabled={isSaving} aria-label={translate("More options")}>
              <IconChevronDown size={16} />
            </Button>
          </Menu.Target>
          <Menu.Dropdown>
            <Menu.Item onClick={() => setWithPreview(!withPreview)}>{sendLabel(!withPreview)}</Menu.Item>
          </Menu.Dropdown>
        </Menu>
      )}
    </Button.Group>
  );
}
