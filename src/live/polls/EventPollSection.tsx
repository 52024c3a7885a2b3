/*
 * Lists the team's polls of an event and lets those with the right to post add one. The polls hook
 * supplies the list, its loading state and the actions; this component decides who may use them
 * and passes them to the cards and the form. Whether the form is open is the only state kept here.
 * A created poll closes the form and reloads the list.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { openSignIn } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { RADIUS, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ListStates } from '../../ui/ListStates';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { CreatePollForm } from './CreatePollForm';
import { EventPollCard } from './EventPollCard';
import { useEventPolls } from './useEventPolls';

/** Polls by the event's team. */
export default function EventPollSection({ event, userId, rights }: EventSlotProps) {
  const { state, reload, polls, programmePollCount, cast, remove } = useEventPolls(event.id, userId);
  const [isAsking, setAsking] = useState(false);
  // The right to post isn't enough: an unavailable event takes no new polls. The same flag picks
  // the hint for an empty list.
  const canAsk = rights.canPost && !isEventUnavailable(event);
  // Polls in the programme are counted only if the team has none here: 0 and 3 give '3 active
  // polls', but 2 and 3 give 2.
  const active = polls.length || programmePollCount;
  // Until there are polls or the state is ready, the caption is a single space, which keeps its
  // line from collapsing. While the form is open, the empty hint is left out. Voting without a
  // user opens the sign-in instead, and a card without a remove handler offers reporting.
  return (
    <View role="region" aria-label="Polls" style={styles.section}>
      <View style={styles.head}>
        <View style={styles.title}>
          <Text variant="heading">Polls</Text>
          <Text variant="caption">
            {polls.length || state === 'ready' ? `${active} active ${active === 1 ? 'poll' : 'polls'}` : ' '}
          </Text>
        </View>
        {canAsk && !isAsking && (
          <Button kind="smallOutline" icon="plus" label="New Poll" onPress={() => setAsking(true)} />
        )}
      </View>
      {isAsking && userId && (
        <CreatePollForm
          eventId={event.id}
          userId={userId}
          polls={polls}
          onCancel={() => setAsking(false)}
          onCreated={() => {
            // Closing unmounts the form, which is still busy after a successful post.
            setAsking(false);
            reload();
          }}
        />
      )}
      <ListStates
        state={state}
        label="Polls"
        onRetry={reload}
        skeleton={<Skeleton height={220} radius={RADIUS.card} />}
        empty={
          isAsking ? null : (
            <View style={styles.empty}>
              <Text style={styles.sign}>📊</Text>
              <Text variant="cardBody" color="muted" center>
                {programmePollCount
                  ? 'Vote in the schedule.'
                  : canAsk
                    ? 'No polls yet — create one to get the crowd involved.'
                    : 'No polls yet for this event.'}
              </Text>
            </View>
          )
        }
      >
        {polls.map((poll) => (
          <EventPollCard
            key={poll.id}
            poll={poll}
            onCast={async (pollId, picks) =>
              userId ? cast(pollId, picks) : void openSignIn('Sign in to vote.')
            }
            onRemove={rights.canPost || poll.is_mine ? () => void remove(poll) : undefined}
          />
        ))}
      </ListStates>
    </View>
  );
}

/**
 * A minimum width of 0 lets the title shrink beside the button instead of pushing it out.
 */
const styles = StyleSheet.create({
  section: { gap: SPACING.md },
  head: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  title: { flex: 1, minWidth: 0 },
  empty: { alignItems: 'center', gap: SPACING.sm, paddingVertical: 20 },
  sign: { fontSize: 32, lineHeight: 40 },
});
