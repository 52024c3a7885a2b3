import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';

const joinedChannels = new WeakMap<Page, Set<string>>();

/** Notes which live channels a page has joined; `journey` begins it with every page. */
export function trackChannels(page: Page) {
  const names = new Set<string>();
  joinedChannels.set(page, names);
  page.on('websocket', (socket) => {
    const socketChannels: string[] = [];
    socket.on('framereceived', ({ payload }) => {
      if (typeof payload !== 'string') return;
      const [, , name, event, { status, response }] = JSON.parse(payload);
      if (event !== 'phx_reply' || status !== 'ok' || !response?.postgres_changes) return;
      socketChannels.push(name);
      names.add(name);
    });
    socket.on('close', () => {
      for (const name of socketChannels) names.delete(name);
    });
  });
}

/** Waits until the page has joined a channel with this name: what others do sooner is seen at its next reading. */
export const waitForChannel = (page: Page, name: string) =>
  waitUntil(() => [...joinedChannels.get(page)!].some((channel) => channel.includes(name)));
