import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { Poll } from '../../data/events/night/polls';
import { readPublicProgramme } from '../../data/events/publicProgramme';
import { useRead } from '../../data/kit/useRead';
import type { ScheduleSlot } from '../../data/records';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openSignIn } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { InlineError } from '../../ui/InlineError';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { CreatePollModal } from './CreatePollModal';
import { PollCard } from './PollCard';
import { ProgrammeSlotRow } from './ProgrammeSlotRow';
import { isMultiDay, type ProgrammeSlot, programmeDaysOf } from './programme';
import { useProgrammePolls } from './useProgrammePolls';

/** Returns the slot properties that are stored with a poll. */
const toPollSlot = ({ time, title, performer, notes, day }: ProgrammeSlot): ScheduleSlot => ({
  time,
  title,
  performer,
  notes: notes?.slice(0, 500),
  day: day || undefined,
});

/** Programme of the event, with polls by its guests. */
export default function EventScheduleSection({ event, userId, rights }: EventSlotProps) {
  const colors = useColors();
  const now = useMinute();
  const { state, reload, polls, vote, remove } = useProgrammePolls(event.id, userId);
  const [open, setOpen] = useState<string | null>(null);
  const [pollForm, setPollForm] = useState<{ slot: ScheduleSlot | null } | null>(null);

  const programme = useRead(event.id, () => readPublicProgramme(event.id));
  useEventBroadcasts(event.id, 'playing', programme.reload, ({ entry }) =>
    programme.change(
      (currentProgramme) => currentProgramme && { ...currentProgramme, playing: entry ? [entry] : [] },
    ),
  );
  useEventBroadcasts(event.id, 'programme', programme.reload);

  const days = programmeDaysOf(event, now, programme.value);
  const slots = days.flatMap((day) => day.slots);
  const showsPlace = new Set(slots.flatMap(({ place }) => place || [])).size > 1;
  // Polls about removed slots stay visible in the general list.
  const titles = slots.map(({ title }) => title ?? '');
  const isLoaded = programme.value !== undefined || programme.state === 'error';
  const general = polls.filter(
    ({ slot_title }) => slot_title === null || (isLoaded && !titles.includes(slot_title)),
  );
  const removeActionOf = (poll: Poll) =>
    rights.canPost || poll.is_mine ? () => void remove(poll) : undefined;
  const problem =
    programme.state === 'error' ? (
      <InlineError
        title="Line-up unavailable"
        onRetry={() => {
          programme.reload();
          if (state === 'error') reload();
        }}
      />
    ) : (
      state === 'error' && <InlineError title="Polls unavailable" onRetry={reload} />
    );
  if (!days.length && !general.length) return problem || null;

  // After a cancellation, new polls are disabled.
  const isClosed = isEventUnavailable(event);
  const openPollForm = (slot: ScheduleSlot | null) =>
    userId ? setPollForm({ slot }) : void openSignIn('Sign in to create a poll.');
  const panel = [styles.panel, { backgroundColor: colors.surface, borderColor: colors.edge }];
  return (
    <Section
      title="Schedule"
      icon="calendar"
      invitation=""
      isUsed
      end={
        !isClosed && (
          <Button kind="ghost" icon="plus" label="Create Poll" onPress={() => openPollForm(null)} />
        )
      }
    >
      <View style={styles.content}>
        {days.map(({ day, date, slots }) => (
          <View key={day} style={styles.day}>
            {isMultiDay(event, days) && (
              <View style={styles.dayHead}>
                <Text variant="over" accessibilityRole="header">
                  {day ? `DAY ${day}` : 'LINE-UP'}
                </Text>
                <Text variant="over">{date}</Text>
              </View>
            )}
            <View style={panel}>
              {slots.map((slot, index) => (
                <ProgrammeSlotRow
                  key={slot.key}
                  slot={isClosed ? { ...slot, state: 'later' } : slot}
                  polls={polls.filter(({ slot_title }) => slot_title === (slot.title ?? ''))}
                  isOpen={open === slot.key}
                  hasDivider={index > 0}
                  showsPlace={showsPlace}
                  onToggle={() => setOpen(open === slot.key ? null : slot.key)}
                  onVote={(pollId, option) => void vote(pollId, option)}
                  removeActionOf={removeActionOf}
                  onAsk={isClosed ? undefined : () => openPollForm(toPollSlot(slot))}
                />
              ))}
            </View>
          </View>
        ))}
        {general.length > 0 && (
          <Text variant="over" accessibilityRole="header">
            General Polls
          </Text>
        )}
        {general.map((poll) => (
          <View key={poll.id} style={[panel, styles.general]}>
            <PollCard
              poll={poll}
              onVote={(pollId, option) => void vote(pollId, option)}
              onRemove={removeActionOf(poll)}
            />
          </View>
        ))}
        {state === 'loading' && !polls.length && (
          <View role="status" style={styles.loading}>
            <ActivityIndicator size={14} color={colors.muted} />
            <Text variant="caption">Loading polls…</Text>
          </View>
        )}
        {problem}
      </View>
      {pollForm && userId && (
        <CreatePollModal
          eventId={event.id}
          userId={userId}
          slot={pollForm.slot}
          polls={polls}
          onClose={(isCreated) => {
            setPollForm(null);
            if (isCreated) reload();
          }}
        />
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  content: { gap: SPACING.md },
  day: { gap: SPACING.sm },
  dayHead: { flexDirection: 'row', justifyContent: 'space-between' },
  panel: { borderWidth: 1, borderRadius: RADIUS.glass, paddingHorizontal: SPACING.md },
  loading: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  general: { paddingVertical: SPACING.md },
});
