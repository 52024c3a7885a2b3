import { useRef } from 'react';
import { StyleSheet, type TextInputInstance, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useStableHandlers } from '../../core/hooks/useStableHandlers';
import { formatAge } from '../../core/time/ago';
import type { Echo } from '../../data/events/night/echoes';
import type { Event } from '../../data/records';
import { openContentMenu } from '../../eventkit/contentMenu';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { openSignIn } from '../../shell/screens';
import { GUTTER, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Pill } from '../../ui/Pill';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { CommentComposer } from './CommentComposer';
import { EchoItem } from './EchoItem';
import { EchoSkeleton } from './EchoSkeleton';
import { ECHO_RANK_BADGES } from './echoThreads';
import { useEchoes } from './useEchoes';

interface EchoSectionProps {
  event: Event;
  userId: string | null;
  /** Called instead of `openSignIn`, so that the user returns to the same position after signing in. */
  onAuthRequired?: () => void;
  /** True if opened by a button on the event card. The section is then always expanded and has no heading. */
  isAsked?: boolean;
}

const MAX_ECHO_LENGTH = 280;
const NO_ECHOES_TEXT = 'No echoes yet. Be the first.';

/** Shows the public comments ("echoes") on an event as threads. */
export default function EchoSection({
  event,
  userId,
  onAuthRequired = openSignIn,
  isAsked,
}: EchoSectionProps) {
  const colors = useColors();
  // Update the relative times: the page may stay open for hours.
  const now = useMinute().getTime();
  const field = useRef<TextInputInstance>(null);
  const {
    list,
    commentDraft,
    threads,
    total,
    isWhole: isComplete,
    order,
    hasFailed,
    sort,
    showMore,
  } = useEchoes(event.id, userId);
  const count = isComplete ? total : Math.max(event.echo_count ?? 0, total);
  const { onLike, onReply, onRetry, onMenu } = useStableHandlers({
    onLike: (id: string) => void (userId ? list.toggle(id) : onAuthRequired()),
    onReply(id: string, name: string) {
      commentDraft.setReplyTarget({ id, name });
      field.current?.focus();
    },
    onRetry(id: string) {
      const comment = commentDraft.written.find((item) => item.id === id);
      if (comment) commentDraft.retry(comment);
    },
    onMenu({ id, profiles }: Echo) {
      const onRemoved = () => {
        commentDraft.removeComment(id);
        list.reload();
      };
      void openContentMenu({ kind: 'echo', id, event, userId, isMine: !!profiles?.is_mine, onRemoved });
    },
  });
  const stateOf = (id: string) => {
    const state = commentDraft.written.find((item) => item.id === id)?.state;
    return state === 'stored' ? undefined : state;
  };
  const { to } = commentDraft;
  const isClosed = isEventUnavailable(event);
  if (isClosed && !count) return null;

  return (
    <Section
      title={count ? `Echoes (${count})` : 'Echoes'}
      icon="message-square"
      invitation={NO_ECHOES_TEXT}
      isUsed={count > 0 || !!commentDraft.text}
      isLinked={isAsked}
      state={list.state}
      onRetry={list.reload}
      end={
        count > 1 && (
          <View role="group" aria-label="Order" style={styles.orders}>
            <Pill small soft label="Top" selected={order === 'top'} onPress={() => sort('top')} />
            <Pill small soft label="New" selected={order === 'new'} onPress={() => sort('new')} />
          </View>
        )
      }
    >
      <View style={styles.list}>
        {hasFailed && total > 0 && <InlineError title="Echoes unavailable" onRetry={list.reload} />}
        <ListStates
          state={total > 0 ? 'ready' : list.state}
          empty={NO_ECHOES_TEXT}
          label="Echoes"
          onRetry={list.reload}
          skeleton={<EchoSkeleton />}
        >
          {threads.map(({ top, replies }, index) =>
            [{ echo: top, to: undefined }, ...replies].map(({ echo, to: name }, depth) => (
              <EchoItem
                key={echo.id}
                echo={echo}
                age={formatAge(echo.created_at, now)}
                rank={depth ? undefined : ECHO_RANK_BADGES[index]}
                likes={list.count(echo.id)}
                isLiked={list.isOn(echo.id)}
                isReply={depth > 0}
                replyingToName={name}
                sending={stateOf(echo.id)}
                onLike={onLike}
                onReply={isClosed ? undefined : onReply}
                onRetry={onRetry}
                onMenu={onMenu}
              />
            )),
          )}
        </ListStates>
      </View>
      {showMore && <Button kind="ghost" label="Show more" onPress={showMore} />}
      {to && !isClosed && (
        <View style={styles.answer}>
          <Text variant="caption" numberOfLines={1} style={styles.name}>
            ↩ Replying to @{to.name}
          </Text>
          <IconButton
            kind="plain"
            icon="x"
            label="Don't reply"
            iconSize={16}
            color={colors.muted}
            onPress={() => commentDraft.setReplyTarget(null)}
          />
        </View>
      )}
      {!isClosed && (
        <CommentComposer
          ref={field}
          label="Write an Echo"
          placeholder={to ? `Reply to @${to.name}...` : 'Drop an Echo...'}
          maxLength={MAX_ECHO_LENGTH}
          text={commentDraft.text}
          isSending={commentDraft.isSending}
          onChange={commentDraft.setText}
          onSend={() => (userId ? commentDraft.post() : commentDraft.text.trim() && onAuthRequired())}
        />
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  orders: { flexDirection: 'row', gap: SPACING.sm },
  list: { marginBottom: SPACING.sm },
  answer: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingLeft: GUTTER },
  name: { flex: 1 },
});
