import type { RealtimeChannel } from '@supabase/supabase-js';
import { realtimeServices } from '../../core/backend/backendClient';

interface PrivateChannelOptions {
  /** Registers the handlers before the channel is joined. */
  listen: (channel: RealtimeChannel) => unknown;
  /** Called each time the channel is joined, also after a reconnect. */
  onJoin?: (channel: RealtimeChannel) => void;
  presenceKey?: string;
}

const REJOIN_DELAY_MS = 3000;

/**
 * Close functions by channel name. Supabase allows one channel per name, and a name stays blocked until its
 * old channel has been left.
 */
const openChannels = new Map<string, () => void>();
const leavingChannels = new Map<string, Promise<unknown>>();

/** Joins a private channel. An open channel of the same name is closed first. */
export function openPrivateChannel(name: string, { listen, onJoin, presenceKey }: PrivateChannelOptions) {
  openChannels.get(name)?.();
  let channel: RealtimeChannel | undefined;
  let leave: (() => Promise<unknown>) | undefined;

  const close = () => {
    if (openChannels.get(name) !== close) return;
    openChannels.delete(name);
    if (!leave) return;
    const left = leave().finally(() => {
      if (leavingChannels.get(name) === left) leavingChannels.delete(name);
    });
    leavingChannels.set(name, left);
  };
  openChannels.set(name, close);

  const join = async () => {
    const services = await realtimeServices().catch(() => null);
    await leavingChannels.get(name);
    if (openChannels.get(name) !== close) return;
    if (!services) return void setTimeout(join, REJOIN_DELAY_MS);
    const joining = services.channel(name, {
      config: { private: true, ...(presenceKey && { presence: { key: presenceKey } }) },
    });
    channel = joining;
    leave = () => services.removeChannel(joining);
    listen(joining);
    joining.subscribe((status) => {
      if (status === 'SUBSCRIBED') onJoin?.(joining);
      // The backend closes the channel if the user has no access for now, or if the token was refreshed too
      // late. Join again.
      if (status === 'CLOSED' && openChannels.get(name) === close) setTimeout(join, REJOIN_DELAY_MS);
    });
  };
  void join();

  return {
    /** Returns the channel while it is joined, else null. */
    joined: () => (channel?.state === 'joined' ? channel : null),
    /** Sends a broadcast. Uses HTTP while the channel isn't joined. */
    async send(event: string, payload: object) {
      if (channel?.state === 'joined') await channel.send({ type: 'broadcast', event, payload });
      else await channel?.httpSend(event, payload).catch(() => {});
    },
    close,
  };
}
