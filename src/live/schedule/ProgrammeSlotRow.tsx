import { StyleSheet, View } from 'react-native';
import type { Poll } from '../../data/events/night/polls';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { LiveDot } from '../../ui/LiveDot';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { PollCard } from './PollCard';
import type { ProgrammeSlot } from './programme';

interface ProgrammeSlotRowProps {
  slot: ProgrammeSlot;
  polls: readonly Poll[];
  isOpen: boolean;
  /** Whether a separator is drawn above. */
  hasDivider: boolean;
  /** Whether the stage or room is shown. It is hidden if there is only one. */
  showsPlace: boolean;
  onToggle: () => void;
  onVote: (pollId: string, option: string) => void;
  /** Returns the function that deletes a poll, or undefined without permission. */
  removeActionOf: (poll: Poll) => (() => void) | undefined;
  /** Omitted if no new polls are allowed. */
  onAsk?: () => void;
}

/** Programme slot that expands to its polls. */
export function ProgrammeSlotRow(props: ProgrammeSlotRowProps) {
  const { slot, polls, isOpen, hasDivider, showsPlace, onToggle, onVote, removeActionOf, onAsk } = props;
  const colors = useColors();
  const { time, title, performer, role, place, notes, state } = slot;
  const ink = state === 'over' ? 'muted' : 'text';
  const name = title || performer || 'Programme';
  const caption = [performer !== name && performer, role, showsPlace && place].filter(Boolean).join(' · ');
  const pollCountText = polls.length ? `${polls.length} ${polls.length === 1 ? 'poll' : 'polls'}` : '';
  const accessibilityText = [
    time,
    name,
    state === 'now' && 'on now',
    caption,
    !isOpen && notes,
    pollCountText,
  ];
  const createPollButton = onAsk && (
    <Button kind="ghost" icon="plus" label="Add poll for this slot" onPress={onAsk} style={styles.ask} />
  );
  return (
    <View style={hasDivider && { borderTopWidth: 1, borderTopColor: colors.line }}>
      <PressableScale
        accessibilityLabel={accessibilityText.filter(Boolean).join(', ')}
        accessibilityState={{ expanded: isOpen }}
        scaleTo={0.98}
        onPress={onToggle}
        style={styles.head}
      >
        <Text variant="row" color={state === 'over' ? 'muted' : 'primaryInk'} style={styles.time}>
          {time || '—'}
        </Text>
        <View style={styles.words}>
          <View style={styles.title}>
            <Text variant="row" color={ink} style={styles.name}>
              {name}
            </Text>
            {state === 'now' && <LiveDot />}
          </View>
          {!!caption && <Text variant="caption">{caption}</Text>}
          {!!notes && !isOpen && (
            <Text variant="caption" numberOfLines={1}>
              {notes}
            </Text>
          )}
        </View>
        {!!pollCountText && (
          <View style={[styles.badge, { backgroundColor: colors.tint }]}>
            <Text variant="label" color="primaryInk">
              {pollCountText}
            </Text>
          </View>
        )}
        <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={18} color="muted" />
      </PressableScale>
      {isOpen && (
        <View style={styles.inside}>
          {!!notes && <Text variant="caption">{notes}</Text>}
          {polls.map((poll) => (
            <PollCard
              key={poll.id}
              poll={poll}
              onVote={onVote}
              onRemove={removeActionOf(poll)}
              end={poll === polls.at(-1) && createPollButton}
            />
          ))}
          {!polls.length && createPollButton}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: SPACING.sm,
  },
  time: { minWidth: 48, fontVariant: ['tabular-nums'] },
  words: { flex: 1, minWidth: 0 },
  title: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  name: { flexShrink: 1 },
  badge: { borderRadius: 12, paddingHorizontal: 10, paddingVertical: 4 },
  inside: { gap: SPACING.md, paddingBottom: SPACING.sm },
  ask: { alignSelf: 'flex-end' },
});
