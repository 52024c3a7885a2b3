/*
 * Accepts WebSocket connections, keeps track of the channels each one joins, and passes on row
 * changes, broadcasts and presence. Row changes from the database stream go to the delivery
 * object, while broadcasts from the database, a socket or HTTP all go through the same `Topics`
 * instance, so the members of a topic receive them whatever their origin. Each socket has its own
 * channel map, which must change together with `Topics`. Rights to private topics are looked up in
 * the database when joining, when a token is replaced and for each HTTP broadcast.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage, Server } from 'node:http';
import { Hono } from 'hono';
import { type WebSocket, WebSocketServer } from 'ws';
import type { BackendContext } from '../app';
import { type Caller, callerOf, verifyToken } from '../callers';
import { ApiError, readJsonObject } from '../errors';
import { streamChanges } from './changes';
import { ChangeDelivery } from './delivery';
import { parseFilter } from './filters';
import { decodeMessage, encodeMessage, type SocketMessage } from './frames';
import { type ChangeListener, type ChannelMember, checkTokenExpiry, push, Topics } from './topics';

const TOPIC_PREFIX = 'realtime:';
const MAX_CHANNELS = 100;

/** Realtime server: row changes, broadcasts and presence over one socket; broadcasts over HTTP as well. */
export class RealtimeServer {
  private readonly topics = new Topics();
  /**
   * Counts across all sockets, so no two listeners of this server share an id. Clients get the ids
   * in the join reply.
   */
  private listenerId = 1;
  private readonly delivery: ChangeDelivery;
  /**
   * Stays null until `start` has opened the change stream, and `stop` does nothing until then.
   */
  private stopChanges: (() => Promise<void>) | null = null;

  constructor(private readonly backend: BackendContext) {
    this.delivery = new ChangeDelivery(backend.database.pool, this.topics);
  }

  async start(server: Server) {
    const { settings, database } = this.backend;
    // Awaited before the upgrade handler is attached, so no socket is served before the stream
    // runs. Topics from the database come without the prefix that clients put in front, hence it
    // is added here.
    this.stopChanges = await streamChanges(
      settings.databaseUrl,
      database.pool,
      (change) => this.delivery.add(change),
      ({ topic, event, payload, private: isPrivate }) =>
        this.topics.broadcast(TOPIC_PREFIX + topic, isPrivate, event, payload),
    );
    // `noServer` leaves the upgrade to the handler below, which checks path and key first. `ws`
    // closes a connection that sends a message above `maxPayload`.
    const sockets = new WebSocketServer({ noServer: true, maxPayload: 1_000_000 });
    server.on('upgrade', async (request: IncomingMessage, socket, head) => {
      // An aborted connection must only end this socket, not the server.
      socket.on('error', () => socket.destroy());
      try {
        // `request.url` is only a path with a query, and `URL` needs some base to parse it.
        const url = new URL(request.url ?? '/', 'http://local');
        if (url.pathname !== '/realtime/v1/websocket') throw new Error('not found');
        const caller = await verifyToken(settings.jwtSecret, url.searchParams.get('apikey') ?? '');
        // The caller of the API key becomes the socket's guest, used for joins that bring no
        // token.
        sockets.handleUpgrade(request, socket, head, (client) => this.serve(client, caller));
      } catch {
        socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n');
      }
    });
  }

  stop = async () => this.stopChanges?.();

  /**
   * Expects the topic without its prefix. The answer lists which of `broadcast` and `presence` the
   * caller may receive and send.
   */
  private async rights(caller: Caller, topic: string) {
    const { rows } = await this.backend.database.pool.query(
      'select * from realtime.topic_rights($1, $2, $3)',
      [topic, caller.role, JSON.stringify(caller.claims)],
    );
    return rows[0] as { receives: string[]; sends: string[] };
  }

  private serve(socket: WebSocket, guest: Caller) {
    const channels = new Map<string, ChannelMember>();
    // Removes the member from both places that hold it; a topic that wasn't joined is ignored.
    const leave = (topic: string) => {
      const member = channels.get(topic);
      if (member) this.topics.leave(member);
      channels.delete(topic);
    };
    // Copies the message's references and topic into the reply, by which the client finds the
    // request it belongs to.
    const reply = (message: SocketMessage, status: 'ok' | 'error', response: unknown = {}) =>
      socket.send(encodeMessage({ ...message, event: 'phx_reply', payload: { status, response } }));

    // Everything that the database or the filter parser can refuse is checked before the old
    // membership is touched, so a rejoin that fails there leaves the existing channel working. One
    // refused row subscription rejects the whole join.
    const join = async (message: SocketMessage) => {
      const config = message.payload?.config ?? {};
      const token = message.payload?.access_token;
      const caller = token ? await verifyToken(this.backend.settings.jwtSecret, String(token)) : guest;
      const name = message.topic.slice(TOPIC_PREFIX.length);
      const all = ['broadcast', 'presence'];
      // Public topics grant everything without a query. A private one can be joined with a single
      // receive right; sending is checked per message.
      const rights = config.private ? await this.rights(caller, name) : { receives: all, sends: all };
      if (config.private && !rights.receives.length) {
        throw new ApiError(403, {
          message: `Unauthorized: You do not have permissions to read from this Channel topic: ${name}`,
        });
      }
      const listeners: ChangeListener[] = [];
      for (const { event, schema, table, filter } of config.postgres_changes ?? []) {
        const { column, matches } = parseFilter(filter);
        await this.delivery.checkListener(schema, table, column, caller.role);
        listeners.push({ id: this.listenerId++, event, table, matches });
      }
      // A rejoin replaces the earlier membership and gives up its place before the limit is
      // checked. With 100 channels open, rejoining one of them counts 99 and succeeds, while a new
      // topic counts 100 and is refused.
      leave(message.topic);
      if (channels.size >= MAX_CHANNELS) throw new ApiError(429, { message: 'Too many channels' });
      const member: ChannelMember = {
        socket,
        topic: message.topic,
        joinRef: message.joinRef,
        caller,
        private: Boolean(config.private),
        ...rights,
        receivesOwnBroadcasts: Boolean(config.broadcast?.self),
        acknowledges: Boolean(config.broadcast?.ack),
        presenceKey: String(config.presence?.key || randomUUID()),
        presence: null,
        wantsPresence: Boolean(config.presence?.enabled),
        listeners,
      };
      channels.set(message.topic, member);
      // Sent before `topics.join`, which may push the presence state: the client should learn
      // first that it has joined. Pairing by index works because `listeners` was filled in the
      // order of the subscriptions.
      reply(message, 'ok', {
        postgres_changes: (config.postgres_changes ?? []).map((subscription: object, index: number) => ({
          ...subscription,
          id: listeners[index].id,
        })),
      });
      this.topics.join(member);
      if (listeners.length)
        push(member, 'system', {
          extension: 'postgres_changes',
          status: 'ok',
          message: 'Subscribed to PostgreSQL',
          channel: name,
        });
    };

    // Changes the member object that `Topics` holds too, so new claims and rights apply from the
    // next message without a rejoin. If verification throws, the previous caller stays. A private
    // channel whose new token has no receive right left is closed.
    const refreshMember = async (member: ChannelMember, token: string) => {
      member.caller = await verifyToken(this.backend.settings.jwtSecret, token);
      if (!member.private) return;
      Object.assign(member, await this.rights(member.caller, member.topic.slice(TOPIC_PREFIX.length)));
      if (member.receives.length) return;
      push(member, 'phx_close', {});
      leave(member.topic);
    };

    const handle = async (message: SocketMessage) => {
      // Comes before the prefix check, because heartbeats belong to the connection and not to a
      // channel.
      if (message.event === 'heartbeat') return reply(message, 'ok');
      if (!message.topic.startsWith(TOPIC_PREFIX))
        return reply(message, 'error', { reason: 'unmatched topic' });
      if (message.event === 'phx_join') return join(message);
      const member = channels.get(message.topic);
      // Messages for a topic that this socket hasn't joined are dropped without a reply.
      if (!member) return;
      if (message.event === 'phx_leave') {
        leave(message.topic);
        return reply(message, 'ok');
      }
      if (message.event === 'access_token') {
        if (message.payload?.access_token) await refreshMember(member, String(message.payload.access_token));
        return;
      }
      if (message.event === 'broadcast') {
        // The order matters: `checkTokenExpiry` also notifies the client, which happens only if
        // the right itself exists.
        const allowed = member.sends.includes('broadcast') && checkTokenExpiry(member);
        if (allowed)
          this.topics.broadcast(
            message.topic,
            member.private,
            String(message.payload?.event),
            message.payload?.payload,
            member,
          );
        // Broadcasts are answered only if the join asked for it, unlike presence messages, which
        // get a reply each time.
        if (member.acknowledges) reply(message, allowed ? 'ok' : 'error');
        return;
      }
      if (message.event === 'presence') {
        const allowed = member.sends.includes('presence') && checkTokenExpiry(member);
        // Tracking without a payload still counts as present, so it becomes an empty object; null
        // would remove the presence. Any event other than `track` removes it.
        if (allowed)
          this.topics.track(
            member,
            message.payload?.event === 'track' ? (message.payload.payload ?? {}) : null,
          );
        reply(message, allowed ? 'ok' : 'error');
      }
    };

    // Process messages in order: a token sent before a join applies to it.
    let last = Promise.resolve();
    socket.on('message', (data: Buffer, isBinary) => {
      const message = decodeMessage(data, isBinary);
      if (!message) return;
      // The `catch` belongs to each link of the chain, so one failed message doesn't block those
      // after it.
      last = last
        .then(() => handle(message))
        .catch((error: Error) => {
          // The app retries failed subscriptions silently, so log them for developers.
          if (!(error instanceof ApiError) || error.status === 400)
            console.error('[realtime]', error.message);
          // The socket may have closed while the message waited for the database.
          if (socket.readyState === socket.OPEN) reply(message, 'error', { reason: error.message });
        });
    });
    socket.on('error', () => socket.terminate());
    // Takes a copy of the keys, since `leave` deletes from the map. Leaving also tells the other
    // members that this one's presence has ended.
    socket.on('close', () => {
      for (const topic of [...channels.keys()]) leave(topic);
    });
  }

  /** Broadcasts over HTTP, in the client's two formats. */
  routes() {
    const routes = new Hono();
    // Returns false if the caller may not send to a private topic. There is no sending member
    // here, so the sender's own sockets receive the message as well.
    const send = async (
      headers: Headers,
      topic: string,
      event: string,
      payload: unknown,
      isPrivate: boolean,
    ) => {
      const caller = await callerOf(this.backend.settings.jwtSecret, headers);
      if (isPrivate && !(await this.rights(caller, topic)).sends.includes('broadcast')) return false;
      this.topics.broadcast(TOPIC_PREFIX + topic, isPrivate, event, payload);
      return true;
    };
    routes.post('/api/broadcast', async (context) => {
      const { messages } = await readJsonObject(context);
      if (!Array.isArray(messages) || !messages.every((message) => message && typeof message === 'object'))
        throw new ApiError(422, { message: 'messages is missing' });
      // Handles the messages one after another, which keeps their order. Of 150 messages, the
      // first 100 are processed and the rest ignored.
      for (const { topic, event, payload, private: isPrivate } of messages.slice(0, 100)) {
        // The result isn't used: the batch is answered with 202 even if a private message was
        // refused. The route for a single event answers 403 instead.
        await send(context.req.raw.headers, String(topic), String(event), payload, Boolean(isPrivate));
      }
      return context.body(null, 202);
    });
    routes.post('/api/broadcast/:topic/events/:event', async (context) => {
      const binary = context.req.header('content-type') === 'application/octet-stream';
      // Undefined marks a body that can't be parsed, so a JSON `null` remains a valid payload.
      const payload = binary
        ? Buffer.from(await context.req.arrayBuffer())
        : await context.req.json().catch(() => undefined);
      if (payload === undefined) throw new ApiError(422, { message: 'The payload is no JSON' });
      const { topic, event } = context.req.param();
      const isSent = await send(
        context.req.raw.headers,
        topic,
        event,
        payload,
        context.req.query('private') === 'true',
      );
      if (!isSent) throw new ApiError(403, { message: 'Unauthorized' });
      return context.body(null, 202);
    });
    return routes;
  }
}
