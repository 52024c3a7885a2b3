import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import type { ScheduleSlot } from '../../data/records';
import { openSignIn } from '../../shell/doors';
import type { EventSection } from '../../shell/slots';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { InlineError } from '../../ui/InlineError';
import { Section } from '../../ui/section/Section';
import { Text } from '../../ui/Text';
import { CreatePollModal } from './CreatePollModal';
import { PollCard } from './PollCard';
import { lastsDays, programmeOf } from './programme';
import { SlotRow } from './SlotRow';
import { useProgrammePolls } from './useProgrammePolls';

/** What happens when, and what people ask each other about it. */
export default function EventScheduleSection({ event, userId, rights }: EventSection) {
  const roles = useRoles();
  const now = useMinute();
  const { state, reload, polls, vote, remove } = useProgrammePolls(event.id, userId);
  const [open, setOpen] = useState<number | null>(null);
  const [asking, setAsking] = useState<{ slot: ScheduleSlot | null } | null>(null);

  const days = programmeOf(event, now);
  // What is asked about a part that has left the programme stays to be seen.
  const titles = event.schedule?.map(({ title }) => title ?? '') ?? [];
  const general = polls.filter(({ slot_title }) => slot_title === null || !titles.includes(slot_title));
  const onRemove = rights.canPost ? (pollId: string) => void remove(pollId) : undefined;
  const problem = state === 'error' && <InlineError title="Polls unavailable" onRetry={reload} />;
  if (!days.length && !general.length) return problem || null;

  const ask = (slot: ScheduleSlot | null) =>
    userId ? setAsking({ slot }) : void openSignIn('Sign in to create a poll.');
  const panel = [styles.panel, { backgroundColor: roles.surface, borderColor: roles.edge }];
  return (
    <Section
      title="Schedule"
      icon="calendar"
      invitation=""
      isUsed
      end={<Button kind="smallOutline" icon="plus" label="Create Poll" onPress={() => ask(null)} />}
    >
      <View style={styles.content}>
        {days.map(({ day, date, slots }) => (
          <View key={day} style={styles.day}>
            {lastsDays(event, days) && (
              <View style={styles.dayHead}>
                <Text variant="over" accessibilityRole="header">
                  DAY {day}
                </Text>
                <Text variant="over">{date}</Text>
              </View>
            )}
            <View style={panel}>
              {slots.map((slot, at) => (
                <SlotRow
                  key={slot.key}
                  slot={slot}
                  polls={polls.filter(({ slot_title }) => slot_title === (slot.title ?? ''))}
                  isOpen={open === slot.key}
                  hasLine={at > 0}
                  onToggle={() => setOpen(open === slot.key ? null : slot.key)}
                  onVote={(pollId, option) => void vote(pollId, option)}
                  onRemove={onRemove}
                  onAsk={() => ask(event.schedule?.[slot.key] ?? null)}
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
              onRemove={onRemove}
            />
          </View>
        ))}
        {state === 'loading' && !polls.length && (
          <View role="status" style={styles.loading}>
            <ActivityIndicator size={14} color={roles.muted} />
            <Text variant="caption">Loading polls…</Text>
          </View>
        )}
        {problem}
      </View>
      {asking && userId && (
        <CreatePollModal
          eventId={event.id}
          userId={userId}
          slot={asking.slot}
          onClose={(isCreated) => {
            setAsking(null);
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
