export { selectUnreadCount } from "./notifications/store.ts";
export { UnreadBadge } from "./notifications/UnreadBadge.tsx";
