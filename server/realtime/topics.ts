/*
 * Holds who has joined which topic and sends them broadcasts and presence updates. `join` and
 * `leave` maintain two indexes over the same member objects, one by topic and one by table, the
 * latter for finding the listeners of a row change. Every frame goes through `send`, which cuts
 * off clients that don't read. Token expiry is checked when something is about to be sent, so no
 * timers are needed.
 */
import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Caller } from '../callers';
import { encodeBroadcast, encodeMessage } from './frames';

export interface ChangeListener {
  id: number;
  event: string;
  table: string;
  matches: (row: Record<string, unknown>, missing?: boolean) => boolean;
}

/** One channel that one socket has joined. */
export interface ChannelMember {
  socket: WebSocket;
  topic: string;
  joinRef: string | null;
  caller: Caller;
  private: boolean;
  /**
   * Hold `broadcast`, `presence` or both, and can be replaced while the channel is open.
   */
  receives: string[];
  sends: string[];
  receivesOwnBroadcasts: boolean;
  acknowledges: boolean;
  presenceKey: string;
  /**
   * Null as long as the member tracks nothing.
   */
  presence: Record<string, unknown> | null;
  wantsPresence: boolean;
  listeners: ChangeListener[];
}

const MAX_BUFFERED_BYTES = 32_000_000;

/**
 * Sends a frame. Closes the connection if its client has stopped reading, before the buffer fills the memory.
 */
function send({ socket }: ChannelMember, frame: string | Buffer) {
  // The check precedes the frame, so the buffer can exceed the limit by one frame. `terminate`
  // drops the connection without waiting for the client, which wouldn't read a closing message
  // either.
  if (socket.bufferedAmount > MAX_BUFFERED_BYTES) socket.terminate();
  else socket.send(frame);
}

export const push = (member: ChannelMember, event: string, payload: unknown) =>
  send(member, encodeMessage({ joinRef: null, ref: null, topic: member.topic, event, payload }));

/**
 * Returns whether the member's token is still valid. Closes the channel if it has expired; the client rejoins
 * with a new token.
 */
export function checkTokenExpiry(member: ChannelMember) {
  const { exp } = member.caller.claims;
  // `exp` is in seconds and the clock in milliseconds. A token without a numeric `exp` doesn't
  // expire.
  if (typeof exp !== 'number' || exp * 1000 > Date.now()) return true;
  push(member, 'phx_error', { reason: 'token expired' });
  return false;
}

/** The members of each channel. A private and a public topic of the same name are separate. */
export class Topics {
  private readonly members = new Map<string, Set<ChannelMember>>();
  /** Members with row listeners, by table. */
  readonly byTable = new Map<string, Set<ChannelMember>>();

  private place = (topic: string, isPrivate: boolean) => `${isPrivate ? 'private' : 'public'}:${topic}`;

  in(topic: string, isPrivate: boolean) {
    // The empty set is not stored, so adding to it would have no effect; `join` creates sets
    // itself.
    return this.members.get(this.place(topic, isPrivate)) ?? new Set<ChannelMember>();
  }

  join(member: ChannelMember) {
    const key = this.place(member.topic, member.private);
    if (!this.members.has(key)) this.members.set(key, new Set());
    this.members.get(key)!.add(member);
    // Several listeners on one table add the member once, as it is a set.
    for (const { table } of member.listeners) {
      if (!this.byTable.has(table)) this.byTable.set(table, new Set());
      this.byTable.get(table)!.add(member);
    }
    if (member.wantsPresence && member.receives.includes('presence'))
      push(member, 'presence_state', this.state(member));
  }

  leave(member: ChannelMember) {
    // Must run while the member still has its listeners' company in the set, so that everybody in
    // the topic gets the `leaves` entry.
    this.track(member, null);
    const key = this.place(member.topic, member.private);
    this.members.get(key)?.delete(member);
    if (!this.members.get(key)?.size) this.members.delete(key);
    for (const { table } of member.listeners) this.byTable.get(table)?.delete(member);
  }

  private state(member: ChannelMember) {
    const state: Record<string, { metas: unknown[] }> = {};
    for (const otherMember of this.in(member.topic, member.private)) {
      if (!otherMember.presence) continue;
      // Members with the same key share an entry: two devices of one user give one key with two
      // metas.
      state[otherMember.presenceKey] ??= { metas: [] };
      state[otherMember.presenceKey].metas.push(otherMember.presence);
    }
    return state;
  }

  /** Adds or changes a member's presence; null removes it. */
  track(member: ChannelMember, payload: Record<string, unknown> | null) {
    const previousPresence = member.presence;
    if (!previousPresence && !payload) return;
    // A new reference for each change lets clients tell the new meta from the one it replaces.
    member.presence = payload && { ...payload, phx_ref: randomUUID() };
    const presenceOf = (meta: unknown) => (meta ? { [member.presenceKey]: { metas: [meta] } } : {});
    // A first track has only `joins` and a removal only `leaves`. Changing from typing to idle
    // sends both under the same key, the old meta as left and the new one as joined.
    const diff = { joins: presenceOf(member.presence), leaves: presenceOf(previousPresence) };
    for (const otherMember of this.in(member.topic, member.private)) {
      if (otherMember.receives.includes('presence') && checkTokenExpiry(otherMember))
        push(otherMember, 'presence_diff', diff);
    }
  }

  broadcast(topic: string, isPrivate: boolean, event: string, payload: unknown, sender?: ChannelMember) {
    // Encoded once, as all members get the same frame.
    const frame = encodeBroadcast(topic, event, payload);
    for (const member of this.in(topic, isPrivate)) {
      if (member === sender && !member.receivesOwnBroadcasts) continue;
      if (member.receives.includes('broadcast') && checkTokenExpiry(member)) send(member, frame);
    }
  }
}
