import { useState } from 'react';
import { useBusy } from '../../core/hooks/useBusy';
import { useDraft } from '../../core/hooks/useDraft';
import { newId } from '../../core/text/ids';

/** The comment being replied to. */
export interface ReplyTarget {
  id: string;
  name: string;
}

/** A comment by the user, shown in the list before it is stored. */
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
  /**
   * Id of a failed comment that is back in the field unchanged. Reusing it prevents duplicates if the first
   * request did arrive.
   */
  id: string;
  written: SubmittedComment[];
}

interface UseCommentDraftOptions {
  /** Storage key for unsent text; null if it isn't saved. */
  draft: string | null;
  /** Stores the comment and returns whether that succeeded. Shows an error if not. */
  send: (comment: SubmittedComment) => Promise<boolean | undefined>;
}

const EMPTY_DRAFT: CommentDraft = { text: '', to: null, id: '', written: [] };

/**
 * Manages a field for short public comments. Failed comments return to the field, or stay in the list if the
 * user has typed something new. Comments interrupted by closing the app are resent.
 */
export function useCommentDraft({ draft, send }: UseCommentDraftOptions) {
  const [{ text, to, id, written: comments }, setDraft] = useState(EMPTY_DRAFT);
  const [, startPosting, endPosting] = useBusy();
  const isSending = comments.some(({ state }) => state === 'waiting');

  const withCommentState =
    (comment: SubmittedComment, state: SubmittedComment['state']) => (now: CommentDraft) => ({
      ...now,
      written: now.written.map((item) => (item.id === comment.id ? { ...comment, state } : item)),
    });

  const attempt = async (comment: SubmittedComment) => {
    const isStored = await send(comment);
    setDraft((now) =>
      isStored || now.text.trim()
        ? withCommentState(comment, isStored ? 'stored' : 'failed')(now)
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
      setDraft((now) => ({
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
    setText: (next: string) => setDraft((now) => ({ ...now, text: next, id: '' })),
    setReplyTarget: (next: ReplyTarget | null) => setDraft((now) => ({ ...now, to: next, id: '' })),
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
      setDraft((now) => ({ ...EMPTY_DRAFT, written: [...now.written, comment] }));
      void attempt(comment).finally(endPosting);
    },
    /** Removes a deleted comment from the list. */
    removeComment: (deletedId: string) =>
      setDraft((now) => ({ ...now, written: now.written.filter((comment) => comment.id !== deletedId) })),
    retry(comment: SubmittedComment) {
      setDraft(withCommentState(comment, 'waiting'));
      void attempt(comment);
    },
  };
}
