import { useInsertionEffect, useState } from 'react';

/**
 * As `useLatest`, for what is read anew whenever something changes. In a rush that comes faster than a slow line answers: each
 * answer counts until a newer one is there. What was asked about something else is dropped.
 */
export function useNewest() {
  const [order] = useState(() => {
    let asked = 0;
    let shown = 0;
    let subject = '';
    return {
      start(about: string) {
        if (about !== subject) shown = asked;
        subject = about;
        const mine = ++asked;
        return {
          isLast: () => mine === asked,
          /** To be asked once, when the answer is there. */
          isNewer() {
            const isNewer = mine > shown;
            if (isNewer) shown = mine;
            return isNewer;
          },
        };
      },
      end() {
        shown = ++asked;
      },
    };
  });
  useInsertionEffect(() => order.end, [order]);
  return order.start;
}
