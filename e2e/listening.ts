import type { Page } from 'playwright-core';
import { until } from '../src/core/backend/testing';

const joined = new WeakMap<Page, Set<string>>();

/** Notes which live channels a page has joined; `journey` begins it with every page. */
export function noteListening(page: Page) {
  const names = new Set<string>();
  joined.set(page, names);
  page.on('websocket', (line) => {
    const own: string[] = [];
    line.on('framereceived', ({ payload }) => {
      if (typeof payload !== 'string') return;
      const [, , name, event, { status, response }] = JSON.parse(payload);
      if (event !== 'phx_reply' || status !== 'ok' || !response?.postgres_changes) return;
      own.push(name);
      names.add(name);
    });
    line.on('close', () => {
      for (const name of own) names.delete(name);
    });
  });
}

/** Waits until the page has joined a channel with this name: what others do sooner is seen at its next reading. */
export const listening = (page: Page, name: string) =>
  until(() => [...joined.get(page)!].some((one) => one.includes(name)));
