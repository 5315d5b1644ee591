import { Notifications, notifications } from "@mantine/notifications";
import { IconAlertTriangle, IconCheck, IconInfoSmall, IconX } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { translate } from "#ui/i18n/index.ts";

const kinds = {
  success: { title: "Success", color: "green", icon: <IconCheck size={16} />, duration: 3000 },
  error: { title: "Error", color: "red", icon: <IconX size={16} />, duration: 6000 },
  info: { title: "Information", color: "blue", icon: <IconInfoSmall size={26} />, duration: 4000 },
  warning: { title: "Warning", color: "orange", icon: <IconAlertTriangle size={16} />, duration: 5000 },
};

interface ToastOptions {
  /** A toast whose id is already on show is not shown again; a text is its own id. */
  id?: string;
  title?: string;
  /** In milliseconds; false keeps the toast until it is dismissed. */
  duration?: number | false;
  position?: "top-center";
}

function toast(kind: keyof typeof kinds) {
  const { color, icon, ...defaults } = kinds[kind];
  return (
    message: ReactNode,
    { id, title = defaults.title, duration = defaults.duration, position }: ToastOptions = {},
  ) => {
    const isText = typeof message === "string";
    return notifications.show({
      id: id ?? (isText ? `${kind}:${message}` : undefined),
      title: translate(title),
      message: isText ? translate(message) : message,
      color,
      position,
      icon,
      withBorder: true,
      autoClose: duration,
      // What this desk is told never waits for what others do, nor lies under it.
      priority: 1,
      style: { zIndex: 1 },
      closeButtonProps: { "aria-label": translate("Dismiss") },
    });
  };
}

/** The toasts. Texts are translated here. */
export const notify = {
  success: toast("success"),
  error: toast("error"),
  info: toast("info"),
  warning: toast("warning"),
  dismiss: (id: string) => void notifications.hide(id),
};

export function ToasterHost() {
  return <Notifications position="bottom-center" zIndex={1065} containerWidth={400} limit={3} />;
}
