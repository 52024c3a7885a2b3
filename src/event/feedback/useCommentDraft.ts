import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { newId } from '../../core/text/ids';

/** What is answered, and the name of whoever said it. */
export interface ReplyTarget {
  id: string;
  name: string;
}

/** Something the viewer wrote here. It stands in the list from the first moment. */
export interface SubmittedComment {
  id: string;
  text: string;
  to: ReplyTarget | null;
  created_at: string;
  state: 'waiting' | 'stored' | 'failed';
}

interface CommentDraft {
  text: string;
  to: ReplyTarget | null;
  /** The id of what came back and stands in the field unchanged: it may have arrived after all, and is stored once. */
  id: string;
  written: SubmittedComment[];
}

interface UseCommentDraftOptions {
  /** Where on this device it is kept until it is stored; nowhere for guests. */
  draft: string | null;
  /** Answers whether it is stored, and tells the user if not. */
  send: (one: SubmittedComment) => Promise<boolean>;
}

const EMPTY_DRAFT: CommentDraft = { text: '', to: null, id: '', written: [] };

/**
 * A field for short public words. What could not be stored goes back into it, or waits in the list when something
 * new was typed meanwhile. What was on its way when the app ended goes out by itself.
 */
export function useCommentDraft({ draft, send }: UseCommentDraftOptions) {
  const [{ text, to, id, written: comments }, set] = useState(EMPTY_DRAFT);
  const [, startPosting, endPosting] = useBusy();
  const isSending = comments.some(({ state }) => state === 'waiting');

  const mark = (comment: SubmittedComment, state: SubmittedComment['state']) => (now: CommentDraft) => ({
    ...now,
    written: now.written.map((item) => (item.id === comment.id ? { ...comment, state } : item)),
  });

  const attempt = async (comment: SubmittedComment) => {
    const isStored = await send(comment);
    set((now) =>
      isStored || now.text.trim()
        ? mark(comment, isStored ? 'stored' : 'failed')(now)
        : {
            text: comment.text,
            to: comment.to,
            id: comment.id,
            written: now.written.filter((item) => item.id !== comment.id),
          },
    );
  };

  useDraft(
    draft,
    () => ({
      text,
      to: text ? to : null,
      id: text && id,
      written: comments.filter(({ state }) => state !== 'stored'),
    }),
    (savedDraft: CommentDraft) => {
      const unsentComments = (savedDraft.written ?? []).map((comment) => ({
        ...comment,
        state: 'waiting' as const,
      }));
      set((now) => ({
        ...EMPTY_DRAFT,
        ...savedDraft,
        ...(now.text && now),
        written: [...unsentComments, ...now.written],
      }));
      for (const comment of unsentComments) void attempt(comment);
    },
  );

  return {
    text,
    to,
    written: comments,
    isSending,
    type: (next: string) => set((now) => ({ ...now, text: next, id: '' })),
    answer: (next: ReplyTarget | null) => set((now) => ({ ...now, to: next, id: '' })),
    post() {
      const body = text.trim();
      if (!body || isSending || !startPosting()) return;
      const comment: SubmittedComment = {
        id: id || newId(),
        text: body,
        to: to || null,
        created_at: new Date().toISOString(),
        state: 'waiting',
      };
      set((now) => ({ ...EMPTY_DRAFT, written: [...now.written, comment] }));
      void attempt(comment).finally(endPosting);
    },
    /** It was deleted. */
    forget: (deletedId: string) =>
      set((now) => ({ ...now, written: now.written.filter((comment) => comment.id !== deletedId) })),
    retry(comment: SubmittedComment) {
      set(mark(comment, 'waiting'));
      void attempt(comment);
    },
  };
}
