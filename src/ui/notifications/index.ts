export { selectUnreadCount } from "./store.ts";
export { UnreadBadge } from "./UnreadBadge.tsx";
export { useNotifications } from "./useNotifications.ts";
