import type { Page } from 'playwright-core';
import { waitUntil } from '../src/core/backend/testing';

const joinedChannels = new WeakMap<Page, Set<string>>();

/** Tracks the realtime channels that a page has joined. `journey` calls it for every page. */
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

/**
 * Waits until the page has joined a channel with this name. Earlier changes would only show after its next
 * request.
 */
export const waitForChannel = (page: Page, name: string) =>
  waitUntil(() => [...joinedChannels.get(page)!].some((channel) => channel.includes(name)));
