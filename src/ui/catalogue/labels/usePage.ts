import { useState } from "react";

/** A page number that returns to the first whenever `listKey` changes, and never lies beyond the last. */
export function usePage(total: number, pageSize: number, listKey: unknown) {
  const [turned, setTurned] = useState({ listKey, page: 1 });
  if (turned.listKey !== listKey) setTurned({ listKey, page: 1 });
  const pageCount = Math.max(1, Math.ceil(total / pageSize));
  const page = Math.min(turned.page, pageCount);
  return {
    page,
    pageCount,
    offset: (page - 1) * pageSize,
    previous: { disabled: page === 1, onClick: () => setTurned({ listKey, page: page - 1 }) },
    next: { disabled: page === pageCount, onClick: () => setTurned({ listKey, page: page + 1 }) },
  };
}
