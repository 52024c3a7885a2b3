import type { RealtimeChannel } from '@supabase/supabase-js';
import { backendClient } from '../core/backendClient';

interface Options {
  /** Takes the handlers, before the channel is joined. */
  listen: (channel: RealtimeChannel) => unknown;
  /** Called each time the channel is joined, after a lost connection too. */
  onJoin?: (channel: RealtimeChannel) => void;
  presenceKey?: string;
}

/** Names in use: the client knows one channel a name, and one that is being left blocks its name until then. */
const open = new Map<string, () => void>();
const leaving = new Map<string, Promise<unknown>>();

/** Joins a channel on which people talk directly; a new one of the same name takes the place of the old. */
export function openPrivateChannel(name: string, { listen, onJoin, presenceKey }: Options) {
  open.get(name)?.();
  let channel: RealtimeChannel | undefined;

  const close = () => {
    if (open.get(name) !== close) return;
    open.delete(name);
    if (!channel) return;
    const left = backendClient.removeChannel(channel).finally(() => {
      if (leaving.get(name) === left) leaving.delete(name);
    });
    leaving.set(name, left);
  };
  open.set(name, close);

  const join = () => {
    if (open.get(name) !== close) return;
    const joining = backendClient.channel(name, {
      config: { private: true, ...(presenceKey && { presence: { key: presenceKey } }) },
    });
    channel = joining;
    listen(joining);
    joining.subscribe((status) => status === 'SUBSCRIBED' && onJoin?.(joining));
  };
  const left = leaving.get(name);
  if (left) void left.then(join);
  else join();

  return {
    /** The channel while it is joined. */
    joined: () => (channel?.state === 'joined' ? channel : null),
    close,
  };
}
