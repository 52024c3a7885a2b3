import { type RefObject, useRef, useState } from 'react';
import type { TextInputInstance } from 'react-native';
import { useDraft } from '../../core/hooks/useDraft';
import { storage } from '../../core/store/storage';
import { isTextMessage, type Thread, type ThreadMessage } from './thread';

/** What somebody is writing, and what it answers. The device keeps it under `draft` until it is sent. */
export function useMessageDraft(
  field: RefObject<TextInputInstance | null>,
  thread: Thread,
  draftKey: string,
  initialText = '',
) {
  const [text, setText] = useState(initialText);
  const [answered, setAnswered] = useState<string | null>(null);
  const takenBack = useRef<ThreadMessage>(null);
  /** Missing once it is taken down. */
  const replyTo = thread.messages.find(({ id }) => id === answered);
  useDraft(
    draftKey,
    () => ({ body: text }),
    ({ body }) => typeof body === 'string' && setText((now) => now || body),
  );

  // What the list is given stays the same with every letter.
  const reply = (message: ThreadMessage) => {
    setAnswered(message.id);
    // Once the menu has let go of the page.
    setTimeout(() => field.current?.focus());
  };
  /** A text that was not sent goes back to where it was written. */
  const takeBack = async (messageId: string) => {
    const message = await thread.takeBack(messageId);
    if (!message?.body || !isTextMessage(message)) return;
    takenBack.current = message;
    setText((now) => (now ? `${message.body}\n${now}` : (message.body ?? '')));
    setAnswered((now) => now ?? message.parent_id);
    field.current?.focus();
  };

  return {
    text,
    replyTo,
    reply,
    takeBack,
    change(next: string) {
      setText(next);
      thread.reportTyping?.(!!next);
    },
    dontReply: () => setAnswered(null),
    send() {
      const body = text.trim();
      if (!body) return;
      const id = takenBack.current?.body === body ? takenBack.current.id : undefined;
      takenBack.current = null;
      thread.send(body, { replyTo: replyTo?.id, id });
      setText('');
      setAnswered(null);
      // At once: an app that ends now must not offer the text again.
      void storage.remove(draftKey);
    },
  };
}
