/*
 * Shows how many notifications are unread, as a small pill fed by the store. Nothing is drawn at
 * zero, and the label for screen readers keeps the exact number when the pill shortens it.
 */
import { Badge } from "@mantine/core";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { selectUnreadCount } from "./store.ts";

/**
 * 99 still shows as 99, while 100 and above become "99+".
 */
export const shortCount = (count: number) => (count > 99 ? "99+" : count);

export function UnreadBadge() {
  const count = useAppSelector(selectUnreadCount);
  if (count === 0) return null;
  return (
    <Badge
      variant="filled"
      size="sm"
      radius="xl"
      px={6}
      flex="none"
      role="img"
      aria-label={`${count} ${translate("unread notifications")}`}
    >
      {shortCount(count)}
    </Badge>
  );
}
