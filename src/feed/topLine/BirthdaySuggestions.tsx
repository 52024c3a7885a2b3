import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useRead } from '../../data/kit/useRead';
import { daysUntilBirthday } from '../../data/people/birthdays';
import { getEventCategoryLabel } from '../../eventkit/categories';
import { useIsEventListed } from '../../eventkit/eventStore';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, useColors } from '../../theme';
import { ListStates } from '../../ui/ListStates';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import type { StripProps } from '../feedStrips';
import { FeedRail } from '../strips/FeedRail';
import { BIRTHDAY_LEAD_DAYS, readBirthdayEvents } from './birthdayEvents';
import { TopLineRow } from './TopLineRow';
import { TopLineTile } from './TopLineTile';
import { useDismissedToday } from './useDismissedToday';

const BIRTHDAY_TEXT = {
  title: 'HAPPY BIRTHDAY TO YOU! 🎂',
  text: 'Wishing you an epic day filled with good music and great vibes! Here are some hot spots to celebrate tonight:',
};
const UPCOMING_BIRTHDAY_TEXT =
  'Plan the ultimate celebration! Check out these handpicked celebration-friendly events near you:';

/** Suggests events to celebrate at, on the user's birthday and in the weeks before. */
export default function BirthdaySuggestions({ section }: StripProps) {
  const colors = useColors();
  const now = useMinute();
  const { profile } = useAuth();
  const { isClosed, close } = useDismissedToday(`@zuzez_birthday_closed_${section.userId}`, now);
  const [isOpen, setOpen] = useState(false);
  const days = daysUntilBirthday(profile?.birth_date, now);
  if (isClosed || days === null || days > BIRTHDAY_LEAD_DAYS || !section.userId) return null;
  const { title, text } = days
    ? {
        title: `YOUR BIRTHDAY IS ${days === 1 ? 'TOMORROW' : `IN ${days} DAYS`}! 🎈`,
        text: UPCOMING_BIRTHDAY_TEXT,
      }
    : BIRTHDAY_TEXT;
  return (
    <View style={styles.birthday}>
      <TopLineRow
        color={colors.primary}
        icon="gift"
        title={title}
        text={isOpen ? '' : text}
        press={{ isOpen, onPress: () => setOpen(!isOpen) }}
        close={{ label: 'Close birthday', onPress: close }}
      />
      {isOpen && (
        <>
          <Text variant="caption">{text}</Text>
          <BirthdayEvents userId={section.userId} days={days} onOpen={section.onOpenEventById} />
        </>
      )}
    </View>
  );
}

interface BirthdayEventsProps {
  userId: string;
  days: number;
  onOpen: (eventId: string) => void;
}

function BirthdayEvents({ userId, days, onOpen }: BirthdayEventsProps) {
  const isListed = useIsEventListed();
  const { state, value, reload } = useRead(`${userId} ${days}`, () => readBirthdayEvents(userId, days));
  const events = value?.filter(isListed) ?? [];
  return (
    <ListStates
      state={state}
      label="Places to celebrate"
      empty="No upcoming events matching your scene in your area."
      onRetry={reload}
      skeleton={<Skeleton height={140} />}
    >
      {events.length > 0 && (
        <FeedRail label="Where to celebrate">
          {events.map((event) => (
            <TopLineTile
              key={event.id}
              event={event}
              caption={{ text: getEventCategoryLabel(event).toUpperCase() }}
              onPress={() => onOpen(event.id)}
            />
          ))}
        </FeedRail>
      )}
    </ListStates>
  );
}

const styles = StyleSheet.create({ birthday: { gap: ROW_GAP } });
