/*
 * Lets the user pick one of their events and hands its id to the parent. The list is read for the
 * given user, and ListStates covers loading, failure with a retry, and the empty case. Each row
 * sums up date, time and venue in one line and shows the user's relation to the event at its end.
 * Closing the sheet after a choice is left to the parent.
 */
import { useMinute } from '../../../core/hooks/useMinute';
import { shortDate } from '../../../core/time/dates';
import { isOver } from '../../../data/events/eventHours';
import { readShareableEvents } from '../../../data/events/shareableEvents';
import { useRead } from '../../../data/kit/useRead';
import { EventRow } from '../../../eventkit/EventRow';
import { eventImageUrl } from '../../../eventkit/eventMedia';
import { venueNameOf } from '../../../eventkit/eventText';
import { EmptyState } from '../../../ui/EmptyState';
import { ListStates } from '../../../ui/ListStates';
import { Sheet } from '../../../ui/overlay/Sheet';
import { Text } from '../../../ui/Text';

interface Props {
  userId: string;
  onChoose: (eventId: string) => void;
  onClose: () => void;
}

/** Lists events that the user created, saved or responded to, to share one in the chat. */
export function ShareEventSheet({ userId, onChoose, onClose }: Props) {
  const now = useMinute();
  // The user id is passed as the key of the read as well as to the query, so the two must stay the
  // same.
  const { state, value, reload } = useRead(userId, () => readShareableEvents(userId));
  return (
    <Sheet title="Share a Yolv" maxHeight={0.7} onClose={onClose}>
      <ListStates
        state={state}
        label="Your Yolvs"
        onRetry={reload}
        empty={
          <EmptyState
            icon="zap"
            title="Nothing to share yet"
            message="Events you answer, save or post appear here."
          />
        }
      >
        {value?.map(({ event, relation }) => {
          const title = event.title || 'Untitled Yolv';
          // An event that is over shows PASSED in place of its start time. Otherwise the first
          // five characters are kept, so "18:30:00" becomes "18:30"; a missing time gives
          // undefined.
          const when = isOver(event, now) ? 'PASSED' : event.event_time?.slice(0, 5);
          // Missing parts are dropped before joining, so no stray separators appear: without a
          // time, the line is just date and venue.
          const facts = [shortDate(event.event_date), when, venueNameOf(event)].filter(Boolean).join(' · ');
          return (
            <EventRow
              key={event.id}
              title={title}
              picture={eventImageUrl(event)}
              label={`Share ${title}, ${facts}, ${relation}`}
              end={<Text variant="small">{relation}</Text>}
              onPress={() => onChoose(event.id)}
            >
              <Text variant="caption" numberOfLines={1}>
                {facts}
              </Text>
            </EventRow>
          );
        })}
      </ListStates>
    </Sheet>
  );
}
