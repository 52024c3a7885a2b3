import type { RealtimeChannel } from '@supabase/supabase-js';
import { realtimeServices } from '../../core/backend/backendClient';

interface PrivateChannelOptions {
  /** Takes the handlers, before the channel is joined. */
  listen: (channel: RealtimeChannel) => unknown;
  /** Called each time the channel is joined, after a lost connection too. */
  onJoin?: (channel: RealtimeChannel) => void;
  presenceKey?: string;
}

const REJOIN_DELAY_MS = 3000;

/** Names in use: the client knows one channel a name, and one that is being left blocks its name until then. */
const openChannels = new Map<string, () => void>();
const leavingChannels = new Map<string, Promise<unknown>>();

/** Joins a channel on which people talk directly; a new one of the same name takes the place of the old. */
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
      // The backend ends it for whoever may not hear it for now, or whose sign-in was renewed too late.
      if (status === 'CLOSED' && openChannels.get(name) === close) setTimeout(join, REJOIN_DELAY_MS);
    });
  };
  void join();

  return {
    /** The channel while it is joined. */
    joined: () => (channel?.state === 'joined' ? channel : null),
    /** Says it also where the line has yet to come back: by a request of its own. */
    async say(event: string, payload: object) {
      if (channel?.state === 'joined') await channel.send({ type: 'broadcast', event, payload });
      else await channel?.httpSend(event, payload).catch(() => {});
    },
    close,
  };
}
