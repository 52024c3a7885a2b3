import { type RefObject, useRef, useState } from 'react';
import type { TextInputInstance } from 'react-native';
import { useDraft } from '../../core/hooks/useDraft';
import { storage } from '../../core/store/storage';
import { isTextMessage, type Thread, type ThreadMessage } from './thread';

/** Text and quoted message of the input. The text is stored under `draftKey` until it is sent. */
export function useMessageDraft(
  field: RefObject<TextInputInstance | null>,
  thread: Thread,
  draftKey: string,
  initialText = '',
) {
  const [text, setText] = useState(initialText);
  const [answered, setAnswered] = useState<string | null>(null);
  const returnedMessage = useRef<ThreadMessage>(null);
  /** Undefined if the quoted message was removed. */
  const replyTo = thread.messages.find(({ id }) => id === answered);
  useDraft(
    draftKey,
    () => ({ body: text }),
    ({ body }) => typeof body === 'string' && setText((now) => now || body),
  );

  // Keep the callback stable, so that typing doesn't re-render the list.
  const reply = (message: ThreadMessage) => {
    setAnswered(message.id);
    // Focus after the menu has closed.
    setTimeout(() => field.current?.focus());
  };
  /** Moves the text of an unsent message back to the input. */
  const returnToDraft = async (messageId: string) => {
    const message = await thread.returnToDraft(messageId);
    if (!message?.body || !isTextMessage(message)) return;
    returnedMessage.current = message;
    setText((now) => (now ? `${message.body}\n${now}` : (message.body ?? '')));
    setAnswered((now) => now ?? message.parent_id);
    field.current?.focus();
  };

  return {
    text,
    replyTo,
    reply,
    returnToDraft,
    change(next: string) {
      setText(next);
      thread.reportTyping?.(!!next);
    },
    dontReply: () => setAnswered(null),
    send() {
      const body = text.trim();
      if (!body) return;
      const id = returnedMessage.current?.body === body ? returnedMessage.current.id : undefined;
      returnedMessage.current = null;
      thread.send(body, { replyTo: replyTo?.id, id });
      setText('');
      setAnswered(null);
      // Remove the draft immediately: if the app ends now, it must not offer the sent text again.
      void storage.remove(draftKey);
    },
  };
}
