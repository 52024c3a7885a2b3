import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { askConfirm } from '../../core/confirm';
import { useBusy } from '../../core/hooks/useBusy';
import { useNow } from '../../core/hooks/useMinute';
import { tell } from '../../core/tell';
import { messageOf } from '../../core/text/mask';
import { MatchManager, type MatchStatus, type SportMatch } from '../../data/sport/matches';
import { haptics } from '../../device/haptics';
import { RADIUS, ROW_GAP, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { STATUS_WORDS, sidesOf, statesOf, usualStatus } from './rounds';
import { ScoreSide } from './ScoreSide';
import { type CountedSides, changesTo, type Side, scoreWith } from './score';
import type { OfMatchDay } from './useMatchDay';

interface ScoreSheetProps extends OfMatchDay {
  match: SportMatch;
  onClose: () => void;
}

/** The score under a thumb. Only what was changed here is stored; the rest follows whoever else is counting. */
export function ScoreSheet({ day, match, onClose }: ScoreSheetProps) {
  const roles = useRoles();
  const [typed, setTyped] = useState<CountedSides>({});
  const [chosen, setChosen] = useState<MatchStatus | null>(null);
  const [isSaving, startSaving, endSaving] = useBusy();
  const [home, away] = sidesOf(match, ['Home', 'Away']);
  const states = [...(match.status === 'postponed' ? ['postponed' as const] : []), ...statesOf(day.meta)];
  const usual = useNow((now) => usualStatus(day.event, match, now));
  // Nobody scores in the break: whoever counts one has forgotten to say that it goes on.
  const goesOn = usual === 'half_time' && Object.values(typed).some(({ from, to }) => to > from);
  const status = chosen ?? (goesOn ? 'live' : usual);
  const scoreOf = (side: Side) => (status === 'scheduled' ? 0 : scoreWith(match[side] ?? 0, typed[side]));

  const count = (side: Side) => (more: number) => {
    if (status === 'scheduled') setChosen('live');
    const to = Math.max(0, scoreOf(side) + more);
    setTyped((now) => ({ ...now, [side]: { from: match[side] ?? 0, to } }));
  };
  const choose = (next: MatchStatus) => {
    setChosen(next);
    if (next === 'scheduled') setTyped({});
  };

  const write = async (change: () => Promise<unknown>, done: string) => {
    if (!startSaving()) return;
    haptics.medium();
    try {
      await change();
      haptics.success();
      tell(done, 'success');
      day.reload();
      onClose();
    } catch (error) {
      tell(messageOf(error) || 'Could not change the match. It stands as before.', 'error');
      day.reload();
      endSaving();
    }
  };

  const save = () =>
    write(() => MatchManager.updateScore(match, changesTo(match, typed, status)), 'Score updated');
  const remove = async () => {
    const isSure = await askConfirm({
      title: 'Remove Fixture',
      message: `Remove ${home} vs ${away}? Its score and commentary go too, and the table is counted without it.`,
      action: 'Remove',
    });
    if (isSure) await write(() => MatchManager.delete(match.id), 'Fixture removed');
  };

  return (
    <Sheet
      title="Update Score"
      closeOnVeil={!Object.keys(typed).length}
      onClose={onClose}
      footer={<Button label="Save Score" busy={isSaving} onPress={() => void save()} style={styles.save} />}
    >
      <View style={styles.content} pointerEvents={isSaving ? 'none' : 'auto'}>
        <View style={styles.sides}>
          <ScoreSide
            name={home}
            team={match.home_team}
            score={scoreOf('home_score')}
            onCount={count('home_score')}
          />
          <ScoreSide
            name={away}
            team={match.away_team}
            score={scoreOf('away_score')}
            onCount={count('away_score')}
          />
        </View>
        <View
          role="radiogroup"
          aria-label="How the match stands"
          {...choiceKeys}
          style={[styles.states, states.length > 4 && styles.wrapped]}
        >
          {states.map((state) => (
            <State key={state} state={state} isOn={state === status} onPress={() => choose(state)} />
          ))}
        </View>
        <Button kind="ghost" color={roles.danger} label="Remove Fixture" onPress={() => void remove()} />
      </View>
    </Sheet>
  );
}

function State({ state, isOn, onPress }: { state: MatchStatus; isOn: boolean; onPress: () => void }) {
  const roles = useRoles();
  const isLive = isOn && state === 'live';
  const ground = isLive ? roles.dangerSolid : isOn ? roles.tint : roles.fill;
  return (
    <PressableScale
      accessibilityRole="radio"
      aria-checked={isOn}
      tabIndex={tabStop(isOn)}
      haptic="select"
      onPress={onPress}
      style={[styles.state, { backgroundColor: ground }]}
    >
      {isLive && <View style={styles.dot} />}
      <Text
        variant="label"
        numberOfLines={1}
        color={isLive ? '#ffffff' : isOn ? 'primaryInk' : 'text'}
        style={styles.word}
      >
        {STATUS_WORDS[state]}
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
