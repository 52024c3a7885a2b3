/*
 * Edits the score and status of one match and can also remove the match. The form holds only
 * differences: edits per side and a chosen status, which are laid over the match passed in, so a
 * reloaded match shows through where the user changed nothing. Taps go through count and choose
 * into this state, and save turns it into the columns to write. Saving and removing share
 * saveChange, which handles the busy state, the messages, the reload and the closing.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { confirmAction } from '../../core/confirm';
import { useBusy } from '../../core/hooks/useBusy';
import { useNow } from '../../core/hooks/useMinute';
import { messageOf } from '../../core/text/mask';
import { showToast } from '../../core/toast';
import { MatchManager, type MatchStatus, type SportMatch } from '../../data/sport/matches';
import { haptics } from '../../device/haptics';
import { RADIUS, ROW_GAP, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { MATCH_STATUS_LABELS, matchStatusesOf, sideNamesOf, suggestedMatchStatus } from './matchRounds';
import { applyScoreChange, changedScoreColumns, type ScoreColumn, type ScoreEdits } from './score';
import { TeamScoreInput } from './TeamScoreInput';
import type { MatchDayTabProps } from './useMatchDay';

interface ScoreSheetProps extends MatchDayTabProps {
  match: SportMatch;
  onClose: () => void;
}

/**
 * Score form with large buttons. Only the user's own changes are stored; the rest shows live updates from
 * other scorers.
 */
export function ScoreSheet({ day, match, onClose }: ScoreSheetProps) {
  const colors = useColors();
  // A side is missing here until its score is changed. An entry holds the stored score at the
  // latest tap as from and the wanted score as to.
  const [edits, setEdits] = useState<ScoreEdits>({});
  // Null means that the user hasn't chosen, so the form follows the suggested status, which can
  // change with time.
  const [selectedStatus, setSelectedStatus] = useState<MatchStatus | null>(null);
  const [isSaving, startSaving, endSaving] = useBusy();
  const [home, away] = sideNamesOf(match, ['Home', 'Away']);
  // Postponed is put in front when the match already has that status, so that its current state
  // has a button.
  const states = [
    ...(match.status === 'postponed' ? ['postponed' as const] : []),
    ...matchStatusesOf(day.meta),
  ];
  const suggested = useNow((now) => suggestedMatchStatus(day.event, match, now));
  // A point during half-time means that the match has resumed and the user forgot to change the status.
  const isStillPlaying = suggested === 'half_time' && Object.values(edits).some(({ from, to }) => to > from);
  // An explicit choice wins over everything. Otherwise a raised score during half-time counts as
  // live: with half_time suggested, going from 1 to 2 selects live, while lowering 2 to 1 leaves
  // half_time.
  const status = selectedStatus ?? (isStillPlaying ? 'live' : suggested);
  // A scheduled match shows 0 on both sides whatever is stored; otherwise the user's edit is
  // applied to the latest stored score.
  const scoreOf = (side: ScoreColumn) =>
    status === 'scheduled' ? 0 : applyScoreChange(match[side] ?? 0, edits[side]);

  // Takes the side first and returns the handler for its buttons. The result can't go below 0, so
  // taking a point from 0 leaves 0.
  const count = (side: ScoreColumn) => (more: number) => {
    // Counting in a match that hasn't begun starts it, because under scheduled the new score would
    // still be shown as 0.
    if (status === 'scheduled') setSelectedStatus('live');
    const to = Math.max(0, scoreOf(side) + more);
    // With 1 stored and shown, adding a point gives { from: 1, to: 2 }. Only the touched side is
    // replaced; the other side's edit stays.
    setEdits((now) => ({ ...now, [side]: { from: match[side] ?? 0, to } }));
  };
  const choose = (next: MatchStatus) => {
    setSelectedStatus(next);
    // Drops the counted points, so they don't come back if the user then picks another status.
    if (next === 'scheduled') setEdits({});
  };

  // Runs one change at a time and closes the form only when it succeeded. The busy state isn't
  // ended on success, which keeps the form locked until the parent removes it.
  const saveChange = async (change: () => Promise<unknown>, successText: string) => {
    if (!startSaving()) return;
    haptics.medium();
    try {
      await change();
      haptics.success();
      showToast(successText, 'success');
      day.reload();
      onClose();
    } catch (error) {
      showToast(messageOf(error) || 'Could not change the match. Nothing was saved.', 'error');
      // The failure may mean that the match was changed elsewhere, so the current data is fetched.
      // The edits stay in the form for another try.
      day.reload();
      endSaving();
    }
  };

  // Passes the edits and the status in effect, so a suggested status is taken into account even if
  // the user didn't press a button.
  const save = () =>
    saveChange(
      () => MatchManager.updateScore(match, changedScoreColumns(match, edits, status)),
      'Score updated',
    );
  // The question comes before the busy state starts, so cancelling leaves the form usable and its
  // edits intact.
  const remove = async () => {
    const isConfirmed = await confirmAction({
      title: 'Remove Fixture',
      message: `Remove ${home} vs ${away}? Its score and commentary go too, and the table is counted without it.`,
      action: 'Remove',
    });
    if (isConfirmed) await saveChange(() => MatchManager.delete(match.id), 'Fixture removed');
  };

  // Once a score has been edited, a tap beside the sheet no longer closes it, so counted points
  // aren't lost by accident. A status choice alone doesn't have this effect.
  return (
    <Sheet
      title="Update Score"
      closeOnBackdrop={!Object.keys(edits).length}
      onClose={onClose}
      footer={<Button label="Save Score" busy={isSaving} onPress={() => void save()} style={styles.save} />}
    >
      <View style={styles.content} pointerEvents={isSaving ? 'none' : 'auto'}>
        <View style={styles.sides}>
          <TeamScoreInput
            name={home}
            team={match.home_team}
            score={scoreOf('home_score')}
            onAddPoints={count('home_score')}
          />
          <TeamScoreInput
            name={away}
            team={match.away_team}
            score={scoreOf('away_score')}
            onAddPoints={count('away_score')}
          />
        </View>
        <View
          role="radiogroup"
          aria-label="Match status"
          {...arrowKeyNavigation}
          style={[styles.states, states.length > 4 && styles.wrapped]}
        >
          {states.map((state) => (
            <MatchStatusButton
              key={state}
              state={state}
              isSelected={state === status}
              onPress={() => choose(state)}
            />
          ))}
        </View>
        <Button kind="ghost" color={colors.danger} label="Remove Fixture" onPress={() => void remove()} />
      </View>
    </Sheet>
  );
}

/**
 * One radio of the status group. The roving tab index makes the group a single stop for the Tab
 * key, and the arrow keys handled by the parent move within it.
 */
function MatchStatusButton({
  state,
  isSelected,
  onPress,
}: {
  state: MatchStatus;
  isSelected: boolean;
  onPress: () => void;
}) {
  const colors = useColors();
  // The solid color and the dot need both conditions, so an unselected live button looks like the
  // other unselected ones.
  const isLive = isSelected && state === 'live';
  const background = isLive ? colors.dangerSolid : isSelected ? colors.tint : colors.fill;
  return (
    <PressableScale
      accessibilityRole="radio"
      aria-checked={isSelected}
      tabIndex={rovingTabIndex(isSelected)}
      haptic="select"
      onPress={onPress}
      style={[styles.state, { backgroundColor: background }]}
    >
      {isLive && <View style={styles.dot} />}
      <Text
        variant="label"
        numberOfLines={1}
        color={isLive ? '#ffffff' : isSelected ? 'primaryInk' : 'text'}
        style={styles.word}
      >
        {MATCH_STATUS_LABELS[state]}
      </Text>
    </PressableScale>
  );
}

const styles = StyleSheet.create({
  content: { gap: ROW_GAP },
  sides: { flexDirection: 'row', gap: 10 },
  states: { flexDirection: 'row', gap: 6 },
  wrapped: { flexWrap: 'wrap' },
  state: {
    flexGrow: 1,
    height: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: 8,
    borderRadius: RADIUS.input,
  },
  dot: { width: 7, height: 7, borderRadius: 4, backgroundColor: '#ffffff' },
  word: { letterSpacing: 0 },
  save: { minHeight: 60 },
});
