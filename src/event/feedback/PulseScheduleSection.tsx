import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import type { Event } from '../../data/records';
import { openContentMenu } from '../../eventkit/contentMenu';
import { openSignIn } from '../../shell/screens';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { PressableScale } from '../../ui/PressableScale';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { useStableOrder } from '../../ui/useStableOrder';
import { CommentComposer } from './CommentComposer';
import { requestBoardOf } from './requestBoards';
import { useBoardRequests } from './useBoardRequests';

interface PulseScheduleProps {
  event: Event;
  userId: string | null;
  /** Called instead of `openSignIn`, so that the user returns to the same position after signing in. */
  onAuthRequired?: () => void;
  /** True if opened by a button on the event card. The section is then always expanded. */
  isAsked?: boolean;
}

const MAX_REQUEST_LENGTH = 200;
const NO_REQUESTS_TEXT = 'No requests yet — be the first to set the vibe!';

/** Shows the request board, where people ask for songs, dishes or topics and vote for them. */
export default function PulseScheduleSection({
  event,
  userId,
  onAuthRequired = openSignIn,
  isAsked,
}: PulseScheduleProps) {
  const { votes, commentDraft, own: ownRequests, requests } = useBoardRequests(event.id, userId);
  // Votes are final. Keep the order while the user taps, so that no vote goes to the wrong row.
  const { rows, touch } = useStableOrder(requests);
  const { type, action } = requestBoardOf(event);
  const total = ownRequests.length + requests.length;
  return (
    <Section
      title={type}
      icon="activity"
      invitation={NO_REQUESTS_TEXT}
      isUsed={total > 0 || !!commentDraft.text}
      isLinked={isAsked}
      state={votes.state}
      onRetry={votes.reload}
    >
      <CommentComposer
        label={action}
        placeholder={action}
        maxLength={MAX_REQUEST_LENGTH}
        text={commentDraft.text}
        isSending={commentDraft.isSending}
        onChange={commentDraft.setText}
        onSend={() => (userId ? commentDraft.post() : onAuthRequired())}
      />
      <View {...touch} style={styles.list}>
        <ListStates
          state={total > 0 ? 'ready' : votes.state}
          empty={NO_REQUESTS_TEXT}
          label="Requests"
          onRetry={votes.reload}
        >
          {ownRequests.map(({ id, content, sending }) => (
            <RequestRow
              key={id}
              content={content}
              total={1}
              isVoted
              onRetry={
                sending === 'failed'
                  ? () => commentDraft.retry(commentDraft.written.find((request) => request.id === id)!)
                  : undefined
              }
            />
          ))}
          {rows.map(({ id, content, is_mine }) => (
            <RequestRow
              key={id}
              content={content}
              total={votes.count(id)}
              isVoted={votes.isOn(id)}
              onVote={() => (userId ? !votes.isOn(id) && void votes.toggle(id) : onAuthRequired())}
              onMenu={() => {
                const onRemoved = () => {
                  commentDraft.removeComment(id);
                  votes.reload();
                };
                void openContentMenu({ kind: 'request', id, event, userId, isMine: !!is_mine, onRemoved });
              }}
            />
          ))}
        </ListStates>
      </View>
    </Section>
  );
}

interface RequestRowProps {
  content: string;
  total: number;
  isVoted: boolean;
  onVote?: () => void;
  onMenu?: () => void;
  /** Resends the request. Set if it could not be saved. */
  onRetry?: () => void;
}

function RequestRow({ content, total, isVoted, onVote, onMenu, onRetry }: RequestRowProps) {
  const colors = useColors();
  const ink = isVoted ? 'primaryInk' : 'muted';
  return (
    <View role="listitem" style={[styles.request, { backgroundColor: colors.fill }]}>
      <View style={styles.words}>
        <Text variant="row">{content}</Text>
        {onRetry && (
          <PressableScale onPress={onRetry}>
            <Text variant="label" color="primaryInk">
              Not sent. Try again
            </Text>
          </PressableScale>
        )}
      </View>
      {onMenu && (
        <IconButton
          kind="plain"
          icon="more-horizontal"
          label={`More about ${content}`}
          size={28}
          iconSize={16}
          color={colors.muted}
          onPress={onMenu}
        />
      )}
      <PressableScale
        accessibilityLabel={`Vote for ${content}, ${total}`}
        accessibilityState={{ disabled: isVoted, selected: isVoted }}
        disabled={isVoted}
        haptic="medium"
        onPress={onVote}
        style={[styles.vote, { backgroundColor: isVoted ? colors.tint : colors.fillStrong }]}
      >
        <Icon name="chevron-up" size={16} color={ink} />
        <Text variant="label" color={ink}>
          {shortCount(total)}
        </Text>
      </PressableScale>
    </View>
  );
}

const styles = StyleSheet.create({
  list: { marginTop: ROW_GAP, gap: SPACING.sm },
  request: {
    minHeight: 56,
    borderRadius: 14,
    paddingVertical: 6,
    paddingLeft: SPACING.md,
    paddingRight: 6,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
  },
  words: { flex: 1, minWidth: 0, alignItems: 'flex-start', gap: SPACING.xs },
  vote: { width: 48, minHeight: 44, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
});
