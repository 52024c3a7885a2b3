import { ScrollView, StyleSheet, View } from 'react-native';
import { pluralize } from '../../core/text/numbers';
import { floorScore } from '../../data/people/ranks';
import type { BoardPeriod, LeaderboardEntry } from '../../data/progress/scoreBoard';
import { HAS_PULL_TO_REFRESH } from '../../device/pullToRefresh';
import { openProfile, type ScreenProps } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, PAGE_BOTTOM_SPACE, ROW_GAP, SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Podium } from '../../ui/ranking/Podium';
import { RankedRow } from '../../ui/ranking/RankedRow';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { SheetTitleBar } from '../../ui/SheetTitleBar';
import { SkeletonRows } from '../../ui/Skeleton';
import { ScoreText, ScoreTierChip } from './ScoreText';
import { getTier } from './tiers';
import { useLeaderboard } from './useLeaderboard';

const PERIOD_OPTIONS = (['Weekly', 'Monthly', 'All-Time'] as const).map((key) => ({ key, label: key }));
const AVATAR_COLORS = ['#0891b2', '#7c3aed', '#dc2626', '#059669', '#d97706', '#db2777'];
const PLACE_COLORS = ['#f5c518', '#94a3b8', '#b45309'];

const leaderNameOf = ({ username }: LeaderboardEntry) => username || 'Unknown';
const leaderPictureOf = ({ username, avatar_url }: LeaderboardEntry) => ({
  name: username,
  url: avatar_url,
  palette: AVATAR_COLORS,
  fallback: 'Y',
});
const leaderLabelOf = (leader: LeaderboardEntry, rank: number) => {
  const score = floorScore(leader.vibe_score);
  return [`#${rank}`, leaderNameOf(leader), leader.city, pluralize(score, 'point'), getTier(score).name]
    .filter(Boolean)
    .join(', ');
};

/** Users with the highest Voru Scores. */
export default function LeaderboardScreen({ onClose }: ScreenProps<'leaderboard'>) {
  const { user } = useAuth();
  const { period, setPeriod, board, state, reload, refresh, onScroll } = useLeaderboard();
  const open = ({ id, username, avatar_url }: LeaderboardEntry) =>
    void openProfile(id, { username, avatar_url });
  const isOwn = ({ id }: LeaderboardEntry) => id === user?.id;

  return (
    <Sheet
      kind="full"
      label="Leaderboard"
      scroll={false}
      padded={false}
      onClose={onClose}
      header={<SheetTitleBar title="Leaderboard" onClose={onClose} />}
    >
      <View style={styles.periods}>
        <SegmentedControl<BoardPeriod>
          label="Period"
          items={PERIOD_OPTIONS}
          value={period}
          onChange={setPeriod}
        />
      </View>
      <ScrollView
        onScroll={onScroll}
        onTouchStart={onScroll}
        onTouchMove={onScroll}
        scrollEventThrottle={100}
        refreshControl={
          HAS_PULL_TO_REFRESH ? (
            <PullToRefresh refreshing={refresh.isRunning} onRefresh={refresh.start} />
          ) : undefined
        }
        contentContainerStyle={styles.list}
      >
        {state === 'error' && board.length > 0 && (
          <InlineError title="The board could not be refreshed" onRetry={reload} />
        )}
        {board.length > 0 ? (
          <>
            <Podium
              crown="👑"
              places={board.slice(0, 3).map((leader, index) => ({
                key: leader.id,
                name: leaderNameOf(leader),
                avatar: leaderPictureOf(leader),
                color: PLACE_COLORS[index],
                badge: `#${index + 1}`,
                isOwn: isOwn(leader),
                label: leaderLabelOf(leader, index + 1),
                onPress: () => open(leader),
                children: (
                  <>
                    <ScoreText score={leader.vibe_score} isLarge={index === 0} />
                    <View style={styles.chip}>
                      <ScoreTierChip score={leader.vibe_score} />
                    </View>
                  </>
                ),
              }))}
            />
            <View role="list" aria-label="Everybody else">
              {board.slice(3).map((leader, index) => (
                <RankedRow
                  key={leader.id}
                  rank={index + 4}
                  avatar={leaderPictureOf(leader)}
                  title={leaderNameOf(leader)}
                  caption={leader.city || undefined}
                  isOwn={isOwn(leader)}
                  label={leaderLabelOf(leader, index + 4)}
                  onPress={() => open(leader)}
                  side={
                    <View style={styles.side}>
                      <ScoreText score={leader.vibe_score} />
                      <ScoreTierChip score={leader.vibe_score} />
                    </View>
                  }
                />
              ))}
            </View>
          </>
        ) : state === 'error' ? (
          <ErrorState
            title="The board could not be loaded"
            message="Check your connection and try again."
            onRetry={reload}
          />
        ) : state === 'loading' ? (
          <View role="status" aria-busy aria-label="Loading" style={styles.loading}>
            <SkeletonRows count={8} avatar={44} />
          </View>
        ) : (
          <EmptyState
            icon="award"
            title="No rankings yet"
            message="The board starts with the first night out."
          />
        )}
      </ScrollView>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  periods: { paddingHorizontal: GUTTER, paddingBottom: ROW_GAP },
  list: {
    paddingHorizontal: GUTTER,
    paddingTop: SPACING.sm,
    paddingBottom: PAGE_BOTTOM_SPACE,
    gap: SPACING.sm,
  },
  // "💎 Platinum" needs the full width of the podium at 360 px.
  chip: { marginHorizontal: -SPACING.xs },
  side: { alignItems: 'flex-end', gap: 2 },
  loading: { paddingTop: SPACING.md },
});
