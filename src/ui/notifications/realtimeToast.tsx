/*
 * Shows an incoming business notification as a toast that can be clicked. The type decides the
 * colour and icon through lookOf, and the title and body through contentOf. The caller supplies
 * the id and the callbacks, and so decides what opening or closing the toast leads to.
 */
import { Text, UnstyledButton } from "@mantine/core";
import { notifications } from "@mantine/notifications";
import { Fragment, type ReactNode } from "react";
import { isVoucherType } from "#shared/documents/voucherTypes.ts";
import { getBusinessNotificationContent, leaveDates, summaryFigures } from "#shared/notifications/content.ts";
import { type BusinessNotification, type HistoryType, trimmedText } from "#shared/notifications/notification.ts";
import { translate } from "#ui/i18n/index.ts";
import { lookOf } from "./looks.ts";

/**
 * Ten seconds, in milliseconds.
 */
const SHOWN_MS = 10_000;

/**
 * Starts from the shared wording and replaces parts of it for certain types. Titles are returned
 * untranslated because showRealtimeToast translates them, whereas the fixed body texts chosen here
 * are translated on the spot.
 */
function contentOf(type: HistoryType, notification: BusinessNotification): { title: string; body: ReactNode } {
  const content = getBusinessNotificationContent(type, notification);
  if (type === "sales_summary") {
    // The dot stands before every figure but the first, giving "A - 1 · B - 2".
    const body = summaryFigures(notification).map(({ label, value }, index) => (
      <Fragment key={label}>
        {index > 0 && " · "}
        {translate(label)} - <b>{value}</b>
      </Fragment>
    ));
    return { ...content, body };
  }
  // The fallbacks below use ||, so a text that is empty after trimming gives way to the default
  // wording just as a missing one does.
  const title = trimmedText(notification.title);
  const message = trimmedText(notification.message);
  if (isVoucherType(type)) return { title: title || "New voucher", body: message || translate("New voucher created.") };
  if (type === "leave.approved" || type === "leave.rejected") {
    const answer =
      type === "leave.approved"
        ? translate("Your leave request has been approved.")
        : translate("Your leave request has been rejected.");
    const body = (
      <>
        {answer} <b>{leaveDates(notification)}</b>
      </>
    );
    return { ...content, body };
  }
  if (type === "check_leads") return { ...content, body: message || translate("You have leads to follow-up today.") };
  // Memberships and low stock prefer the title that came with the notification. The types left
  // over, such as a lead or a leave request, keep the shared content unchanged.
  return type === "membership" || type === "low_stock" ? { ...content, title: title || content.title } : content;
}

interface RealtimeToast {
  id: string;
  type: HistoryType;
  notification: BusinessNotification;
  onOpen(): void;
  onClose(): void;
}

/** A business notification as a card that opens its screen. */
export function showRealtimeToast({ id, type, notification, onOpen, onClose }: RealtimeToast): void {
  const { color, icon: TypeIcon } = lookOf(type);
  const { title, body } = contentOf(type, notification);
  // The toast is hidden first, so it doesn't linger over the screen that onOpen goes to.
  function open() {
    notifications.hide(id);
    onOpen();
  }
  // Mantine ignores a second toast with an id that is still on display, so the id must be the same
  // for a repeated event and differ between separate ones.
  notifications.show({
    id,
    color,
    onClose,
    icon: <TypeIcon size={16} />,
    withBorder: true,
    autoClose: SHOWN_MS,
    closeButtonProps: { "aria-label": translate("Dismiss notification") },
    message: (
      <UnstyledButton display="block" w="100%" onClick={open}>
        <Text span display="block" size="xs" fw={700} tt="uppercase" c={color}>
          {translate(title)}
        </Text>
        <Text span c="black" style={{ overflowWrap: "anywhere" }}>
          {body}
        </Text>
      </UnstyledButton>
    ),
  });
}
