import { ScrollView, StyleSheet, View } from 'react-native';
import { playerName, playerOVR } from '../../data/sport/talentConfig';
import type { TopPlayer } from '../../data/sport/talentEngine';
import { HAS_PULL_TO_REFRESH } from '../../device/pullToRefresh';
import { openScreen, type ScreenProps } from '../../shell/screens';
import { GUTTER, PAGE_BOTTOM_SPACE, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { Podium } from '../../ui/ranking/Podium';
import { RankedRow } from '../../ui/ranking/RankedRow';
import { SheetTitleBar } from '../../ui/SheetTitleBar';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { TalentBoardFilters } from './TalentBoardFilters';
import { TalentBoardStats } from './TalentBoardStats';
import { metricLabel, metricValue, otherMetricTexts, playerSummary, podiumSize } from './talentRanking';
import { useTalentBoard } from './useTalentBoard';

const MEDALS = [
  ['🥇', '#FFD45A'],
  ['🥈', '#C8D2DC'],
  ['🥉', '#E0936A'],
] as const;

/** Ranking of players by one metric. */
export default function TalentLeaderboardModal({ onClose }: ScreenProps<'talentBoard'>) {
  const board = useTalentBoard();
  const { state, reload, rows, isRead, isFiltered, clear } = board;
  const { metric, name } = board.filter;
  const first = podiumSize(rows, name);
  const open = ({ id }: TopPlayer) => void openScreen('talent', { playerId: id });
  const accessibilityTextOf = (row: TopPlayer, rank: number) =>
    [
      `#${rank}`,
      playerName(row),
      playerSummary(row),
      `${metricValue(row, metric)} ${metricLabel(metric)}`,
      `overall ${playerOVR(row)}`,
    ].join(', ');
  const verifiedIcon = (row: TopPlayer) =>
    row.is_verified && <Icon name="check-circle" size={13} color="primaryInk" />;

  const header = (
    <View style={styles.head}>
      <TalentBoardFilters board={board} />
      <View style={styles.summary}>
        <Text variant="caption" style={styles.words}>
          {rows.length ? `Top ${rows.length} · ${board.filterText}` : state === 'ready' && 'No results'}
        </Text>
        {isFiltered && <Button kind="ghost" label="Clear filters" onPress={clear} />}
      </View>
      {state === 'error' && isRead && (
        <InlineError title="The board could not be refreshed" onRetry={reload} />
      )}
      {first > 0 && (
        <Podium
          sizes={[72, 56]}
          places={rows.slice(0, first).map((row, index) => ({
            key: row.id,
            name: playerName(row),
            avatar: { name: playerName(row), url: row.photo_url },
            color: MEDALS[index][1],
            badge: MEDALS[index][0],
            label: accessibilityTextOf(row, index + 1),
            onPress: () => open(row),
            mark: verifiedIcon(row),
            children: (
              <>
                {/* Render a blank line without a club, so that the podium stays aligned. */}
                <Text variant="small" center numberOfLines={1}>
                  {row.current_club_name || '\u00a0'}
                </Text>
                <TalentBoardStats row={row} metric={metric} />
              </>
            ),
          }))}
        />
      )}
    </View>
  );

  return (
    <Sheet
      kind="full"
      label="Talent Rovor"
      scroll={false}
      padded={false}
      onClose={onClose}
      header={<SheetTitleBar title="Talent Rovor" caption="Top talent, ranked" onClose={onClose} />}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        refreshControl={
          HAS_PULL_TO_REFRESH ? (
            <PullToRefresh refreshing={state === 'loading' && isRead} onRefresh={reload} />
          ) : undefined
        }
        contentContainerStyle={styles.list}
      >
        {header}
        {rows.length > first && (
          <View role="list" aria-label={first ? 'Everybody else' : 'Talents'}>
            {rows.slice(first).map((row, index) => {
              const otherMetrics = otherMetricTexts(row, metric).join(' · ');
              return (
                <RankedRow
                  key={row.id}
                  rank={first + index + 1}
                  avatar={{ name: playerName(row), url: row.photo_url, size: 46 }}
                  title={playerName(row)}
                  mark={verifiedIcon(row)}
                  caption={playerSummary(row)}
                  label={accessibilityTextOf(row, first + index + 1)}
                  onPress={() => open(row)}
                  side={
                    <View style={styles.side}>
                      <TalentBoardStats row={row} metric={metric} />
                    </View>
                  }
                >
                  {!!otherMetrics && (
                    <Text variant="small" numberOfLines={2}>
                      {otherMetrics}
                    </Text>
                  )}
                </RankedRow>
              );
            })}
          </View>
        )}
        {rows.length > 0 ? null : state === 'error' ? (
          <ErrorState
            title="The board could not be loaded"
            message="Check your connection and try again."
            onRetry={reload}
          />
        ) : state === 'loading' ? (
          <View role="status" aria-busy aria-label="Loading">
            <SkeletonRows count={6} avatar={46} />
          </View>
        ) : isFiltered ? (
          <EmptyState
            icon="filter"
            title="No talent matches these filters"
            message="Try a wider age bracket, a different category, or clear the search."
            action={{ label: 'Clear filters', onPress: clear }}
          />
        ) : (
          <EmptyState
            icon="award"
            title="The board is still filling up"
            message="As people are tagged as guests on events, their reputations build here — ranked by rating, events, highlights, awards and fans."
          />
        )}
      </ScrollView>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  words: { flex: 1, minWidth: 0 },
  head: { gap: SPACING.sm },
  summary: { minHeight: 44, flexDirection: 'row', alignItems: 'center' },
  side: { alignItems: 'flex-end', gap: 4 },
  list: { paddingHorizontal: GUTTER, paddingBottom: PAGE_BOTTOM_SPACE, gap: SPACING.sm },
});
