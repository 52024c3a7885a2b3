import { useEffect, useEffectEvent, useState } from 'react';
import { backendClient } from '../../core/backend/backendClient';
import { callRead } from '../../core/backend/requests';
import { tell } from '../../core/tell';
import { newId } from '../../core/text/ids';
import { MOST } from '../../core/text/limits';
import { ReelsObservers } from '../../data/kit/observers';
import { NO_CONNECTION, useUnsent } from '../../data/kit/outbox';
import { MessageManager } from '../../data/messages/messageManager';
import { blockPerson } from '../../data/people/newBlocks';
import { haptics, RichHaptics } from '../../device/haptics';
import { SoundFX } from '../../device/soundFx';
import { closeConversation, type Doors } from '../../shell/doors';
import { isConversationInFront } from '../../shell/inFront';
import { SHARED_PLACE } from '../thread/message/Place';
import { type Thread, type ThreadMessage, withUnsent } from '../thread/thread';
import type { DirectThread, RequestState } from './directThread';
import { outbox, post } from './outbox';
import { requestOf } from './requestOf';
import { takeBack } from './takenBack';
import { usePartner } from './usePartner';
import { useReadMarks } from './useReadMarks';
import { useStoredMessages } from './useStoredMessages';
import { useTyping } from './useTyping';

/** So many lines a stranger may write before there is an answer; whoever has an open booking with them, more. */
const LINES_TO_A_STRANGER = 3;
const WAITING = 'Waiting for them to accept...';
const GREETING = "🔒 Locked in! Let's talk.";

// Here or on another device, at once or when the line is back.
ReelsObservers.subscribe('user_block_changed', ({ userId, isBlocked }) => {
  if (isBlocked) closeConversation(userId);
});

interface Options {
  userId: string;
  /** What the opener knew of them. */
  partner: Doors['conversation']['partner'];
}

/** A star each way lets two people write without a request. */
const haveRoom = (...pair: [string, string]) =>
  callRead('Conversation.room', () => {
    const [participant_1, participant_2] = pair.sort();
    return backendClient.from('dm_rooms').select('id').match({ participant_1, participant_2 }).maybeSingle();
  });

/** Whether one may write to the other, and why not. */
function inputOf(request: RequestState, lockedAfter: number | false, name: string): Thread['input'] {
  const most = MOST['messages.body'];
  if (request === 'declined')
    return {
      ...{ most, isOpen: false, hint: WAITING },
      why: { isBad: true, icon: 'x-circle', text: 'Request declined — messaging blocked.' },
    };
  if (lockedAfter) {
    const text = `${lockedAfter} messages sent — waiting for @${name} to accept before you can send more.`;
    return { most, isOpen: false, hint: WAITING, why: { icon: 'lock', text } };
  }
  if (request === 'incoming_request') return { most, isOpen: false, hint: 'Accept to reply...' };
  return { most, isOpen: true, hint: 'Message...' };
}

/** One conversation: what is stored, live, and what is still on its way. */
export function useDirectThread({ userId, partner: given }: Options): DirectThread {
  const partnerId = given.id;
  const [answered, setAnswered] = useState<RequestState | null>(null);
  const [isMatch, setMatch] = useState(false);
  // Tapped twice, it stays one greeting.
  const [greetingId] = useState(newId);
  /** Lines that were taken back count too while nobody has answered. */
  const [lostLines, setLostLines] = useState(0);
  const [mostLines, setMostLines] = useState(LINES_TO_A_STRANGER);
  const unsent = useUnsent(outbox, userId);

  const { rows, stored, hasOlder, state, lay, hide, copy, loadOlder, reload } = useStoredMessages(
    userId,
    partnerId,
    {
      onArrival() {
        typing.stopped();
        if (!isConversationInFront(partnerId)) return;
        haptics.light();
        SoundFX.play('messageReceived');
      },
      onStored: (message) => typing.copy(message),
    },
  );
  useReadMarks(userId, partnerId, stored, state === 'ready', lay);

  const messages = withUnsent<ThreadMessage>(
    rows,
    unsent.filter(({ recipient_id }) => recipient_id === partnerId),
  );

  const stands = requestOf(rows, userId);
  // Nobody knows before the conversation was read whether a first line is a request; one that was refused asks nothing.
  const asking = messages.filter(({ reason }) => !reason || reason === NO_CONNECTION);
  const isFirst = state === 'ready' && stands === 'none' && asking.length > 0;
  const request: RequestState = answered ?? (isMatch ? 'accepted' : isFirst ? 'pending' : stands);
  const isFull = request === 'pending' && asking.length + lostLines >= mostLines;
  // Stored, not only tapped: the road opens to nobody before.
  const isLinked = !answered && request === 'accepted';
  const { partner, writingStyle, silences, crossings } = usePartner(userId, given);
  const typing = useTyping(userId, partnerId, isLinked, silences, copy);
  const name = partner.username || 'Raroz';
  const input = inputOf(request, isFull && mostLines, name);

  const askMostLines = useEffectEvent(async () => {
    if (stands !== 'none' && stands !== 'pending') return;
    const most = await MessageManager.linesBeforeAnswer(partnerId);
    if (most) setMostLines(most);
  });
  const askStanding = useEffectEvent(async () => {
    if (!rows.length) setMatch(!!(await haveRoom(userId, partnerId)));
    else if (stands === 'pending' && messages === rows) {
      const written = await MessageManager.countLines(userId, partnerId);
      if (written) setLostLines(written - rows.length);
    }
  });
  useEffect(() => {
    if (state === 'ready') void askStanding();
  }, [state]);
  // Once more when it matters: at a gate the first answer may get lost.
  useEffect(() => {
    if (state === 'ready') void askMostLines();
  }, [state, isFull]);

  const write = (fields: Parameters<typeof post>[2]) => {
    if (input.isOpen) post(userId, partnerId, fields);
  };

  return {
    me: userId,
    partner,
    label: `Messages with ${name}`,
    writers: {
      [userId]: { name: 'You', writingStyle: writingStyle(userId) },
      [partnerId]: { name, writingStyle: writingStyle(partnerId) },
    },
    state,
    messages,
    hasOlder,
    loadOlder,
    reload,
    request,
    input,
    isStranger: request !== 'accepted',
    typing: typing.isPartnerTyping ? name : undefined,
    crossings,
    reportTyping: typing.report,
    send(text, { replyTo = null, id }) {
      typing.report(false);
      write({ body: text, parent_id: replyTo, ...(id && { id }) });
    },
    attach(given) {
      if (given.kind === 'photo')
        write({ message_type: 'image', photo: { uri: given.uri, mimeType: given.mimeType } });
      else if (given.kind === 'event') write({ body: 'Check out this Yolv!', event_id: given.eventId });
      else if (given.kind === 'vibe_card') write({ message_type: 'vibe_card', body: given.text });
      else
        write({
          message_type: 'location',
          body: given.doubt ? `My location, ${given.doubt}` : SHARED_PLACE,
          latitude: given.latitude,
          longitude: given.longitude,
        });
    },
    retry: outbox.retry,
    takeBack: outbox.take,
    async remove(id) {
      const putBack = hide(id);
      setLostLines((lines) => lines + 1);
      const removed = await takeBack(userId, id);
      if (removed) lay([{ id, deleted_at: new Date().toISOString() }]);
      else setLostLines((lines) => lines - 1);
      putBack();
      return removed;
    },
    async react(id, reaction) {
      const before = rows.find((row) => row.id === id)?.reaction;
      const next = before === reaction ? null : reaction;
      const isStored = await MessageManager.reactToMessage(id, next);
      // Another device may have been quicker than this answer.
      if (isStored) lay([{ id, reaction: next }], (row) => row.reaction === before);
      else tell('Could not react. Try again.', 'error');
      return isStored;
    },
    async accept() {
      setAnswered('accepted');
      const accepted = await MessageManager.acceptRequest(partnerId, userId);
      if (accepted) lay(rows.map(({ id }) => ({ id, request_accepted: true, is_request: false })));
      setAnswered(null);
      if (!accepted) return tell('Could not accept request. Try again.', 'error');
      void RichHaptics.success();
      post(userId, partnerId, { id: greetingId, body: GREETING });
    },
    async decline() {
      setAnswered('declined');
      if (!(await blockPerson(userId, partnerId, partner.username))) setAnswered(null);
    },
  };
}
