import { FlatList, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStableHandlers } from '../../core/hooks/useStableHandlers';
import type { Reel } from '../../data/reels/reelsRepository';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { IconButton } from '../../ui/IconButton';
import { ListStates } from '../../ui/ListStates';
import { MessageInput } from '../../ui/MessageInput';
import { CommentRow } from './CommentRow';
import { useReelComments } from './useReelComments';

export interface ReelCommentsProps {
  reel: Reel;
  /** Called when a comment is added or removed, or after all are counted. */
  onCount: (reelId: string, next: (count: number) => number) => void;
}

/** Comments on a reel, newest first, with an input. */
export function ReelCommentList({ reel, onCount }: ReelCommentsProps) {
  const colors = useColors();
  const { user, profile } = useAuth();
  const { bottom } = useSafeAreaInsets();
  const { pages, text, isSending, type, send, like, openMenu } = useReelComments(
    reel.id,
    !!reel.profiles?.is_mine,
    (next) => onCount(reel.id, next),
  );
  const handlers = useStableHandlers({ like, openMenu });
  const canSend = !!text.trim() && !isSending;
  return (
    <View style={styles.all}>
      <View style={[styles.list, !pages.rows.length && styles.state]}>
        <ListStates
          state={pages.state}
          label="Comments"
          empty="Be the first to comment"
          onRetry={pages.reload}
        >
          {pages.rows.length > 0 && (
            <FlatList
              data={pages.rows}
              keyExtractor={({ id }) => id}
              renderItem={({ item }) => (
                <CommentRow
                  comment={item}
                  onLike={user ? handlers.like : undefined}
                  onMenu={handlers.openMenu}
                />
              )}
              onEndReached={pages.more}
              keyboardShouldPersistTaps="handled"
              contentContainerStyle={styles.rows}
            />
          )}
        </ListStates>
      </View>
      {user && (
        <View
          style={[styles.foot, { borderTopColor: colors.line, paddingBottom: Math.max(bottom, SPACING.sm) }]}
        >
          <Avatar name={profile?.username} url={profile?.avatar_url} size={36} />
          <MessageInput
            label="Add a comment"
            placeholder="Add a comment..."
            value={text}
            onChangeText={type}
            onSend={send}
          />
          <IconButton
            kind={canSend ? 'solid' : 'fill'}
            icon="send"
            label="Send"
            disabled={!canSend}
            onPress={send}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  all: { flex: 1, minHeight: 0 },
  list: { flex: 1, minHeight: 0 },
  state: { paddingHorizontal: SPACING.lg },
  rows: { paddingHorizontal: SPACING.lg, paddingBottom: SPACING.md },
  foot: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: ROW_GAP,
    borderTopWidth: 1,
    paddingHorizontal: ROW_GAP,
    paddingVertical: SPACING.sm,
  },
});
