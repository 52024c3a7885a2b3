import { ScrollView, StyleSheet, View } from 'react-native';
import { counted } from '../../core/text/grouped';
import { wholeScore } from '../../data/people/ranks';
import type { BoardPeriod, Leader } from '../../data/progress/scoreBoard';
import { CAN_PULL } from '../../device/pull';
import { type DoorProps, openProfile } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, PAGE_END, ROW_GAP, SPACING } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PageTitle } from '../../ui/PageTitle';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Podium } from '../../ui/ranking/Podium';
import { RankedRow } from '../../ui/ranking/RankedRow';
import { SegmentedControl } from '../../ui/SegmentedControl';
import { SkeletonRows } from '../../ui/Skeleton';
import { Score, TierChip } from './Score';
import { getTier } from './tiers';
import { useBoard } from './useBoard';

const PERIODS = (['Weekly', 'Monthly', 'All-Time'] as const).map((key) => ({ key, label: key }));
const PALETTE = ['#0891b2', '#7c3aed', '#dc2626', '#059669', '#d97706', '#db2777'];
const PLACES = ['#f5c518', '#94a3b8', '#b45309'];

const nameOf = ({ username }: Leader) => username || 'Unknown';
const faceOf = ({ username, avatar_url }: Leader) => ({
  name: username,
  url: avatar_url,
  palette: PALETTE,
  fallback: 'Y',
});
const spoken = (leader: Leader, place: number) => {
  const score = wholeScore(leader.vibe_score);
  return [`#${place}`, nameOf(leader), leader.city, counted(score, 'point'), getTier(score).name]
    .filter(Boolean)
    .join(', ');
};

/** Who has the highest Voru Scores. */
export default function LeaderboardScreen({ onClose }: DoorProps<'leaderboard'>) {
  const { user } = useAuth();
  const { period, setPeriod, board, state, reload, refresh, hold } = useBoard();
  const open = ({ id, username, avatar_url }: Leader) => void openProfile(id, { username, avatar_url });
  const isOwn = ({ id }: Leader) => id === user?.id;

  return (
    <Sheet
      kind="full"
      label="Leaderboard"
      scroll={false}
      padded={false}
      onClose={onClose}
      header={<PageTitle title="Leaderboard" onClose={onClose} />}
    >
      <View style={styles.periods}>
        <SegmentedControl<BoardPeriod> label="Period" items={PERIODS} value={period} onChange={setPeriod} />
      </View>
      <ScrollView
        onScroll={hold}
        onTouchStart={hold}
        onTouchMove={hold}
        scrollEventThrottle={100}
        refreshControl={
          CAN_PULL ? <PullToRefresh refreshing={refresh.isRunning} onRefresh={refresh.start} /> : undefined
        }
        contentContainerStyle={styles.list}
      >
        {state === 'error' && board.length > 0 && (
          <InlineError title="The board could not be renewed" onRetry={reload} />
        )}
        {board.length > 0 ? (
          <>
            <Podium
              crown="👑"
              places={board.slice(0, 3).map((leader, at) => ({
                key: leader.id,
                name: nameOf(leader),
                avatar: faceOf(leader),
                color: PLACES[at],
                badge: `#${at + 1}`,
                isOwn: isOwn(leader),
                label: spoken(leader, at + 1),
                onPress: () => open(leader),
                children: (
                  <>
                    <Score score={leader.vibe_score} isLarge={at === 0} />
                    <View style={styles.chip}>
                      <TierChip score={leader.vibe_score} />
                    </View>
                  </>
                ),
              }))}
            />
            <View role="list" aria-label="Everybody else">
              {board.slice(3).map((leader, at) => (
                <RankedRow
                  key={leader.id}
                  place={at + 4}
                  avatar={faceOf(leader)}
                  title={nameOf(leader)}
                  caption={leader.city || undefined}
                  isOwn={isOwn(leader)}
                  label={spoken(leader, at + 4)}
                  onPress={() => open(leader)}
                  side={
                    <View style={styles.side}>
                      <Score score={leader.vibe_score} />
                      <TierChip score={leader.vibe_score} />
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
          <EmptyState icon="award" title="No rankings yet" message="The first night out begins the board." />
        )}
      </ScrollView>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  periods: { paddingHorizontal: GUTTER, paddingBottom: ROW_GAP },
  list: { paddingHorizontal: GUTTER, paddingTop: SPACING.sm, paddingBottom: PAGE_END, gap: SPACING.sm },
  // At 360 px "💎 Platinum" needs the pedestal's whole width.
  chip: { marginHorizontal: -SPACING.xs },
  side: { alignItems: 'flex-end', gap: 2 },
  loading: { paddingTop: SPACING.md },
});
