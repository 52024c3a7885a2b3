import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { useRead } from '../../data/kit/useRead';
import { daysUntilBirthday } from '../../data/people/birthdays';
import { getEventCategoryLabel } from '../../eventkit/categories';
import { useStanding } from '../../eventkit/eventStore';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, useRoles } from '../../theme';
import { ListStates } from '../../ui/ListStates';
import { Skeleton } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import type { StripGiven } from '../strips';
import { Rail } from '../strips/Rail';
import { BIRTHDAY_LEAD_DAYS, readBirthdayPlaces } from './leadUp';
import { TopLineRow } from './TopLineRow';
import { TopLineTile } from './TopLineTile';
import { useClosedToday } from './useClosedToday';

const TODAY = {
  title: 'HAPPY BIRTHDAY TO YOU! 🎂',
  text: 'Wishing you an epic day filled with good music and great vibes! Here are some hot spots to celebrate tonight:',
};
const SOON =
  'Plan the ultimate celebration! Check out these handpicked celebration-friendly events near you:';

/** One's own birthday, and in the weeks before it where to celebrate. */
export default function BirthdayLeadUp({ section }: StripGiven) {
  const roles = useRoles();
  const now = useMinute();
  const { profile } = useAuth();
  const { isClosed, close } = useClosedToday(`@zuzez_birthday_closed_${section.userId}`, now);
  const [isOpen, setOpen] = useState(false);
  const days = daysUntilBirthday(profile?.birth_date, now);
  if (isClosed || days === null || days > BIRTHDAY_LEAD_DAYS || !section.userId) return null;
  const { title, text } = days ? { title: `YOUR BIRTHDAY IS IN ${days} DAYS! 🎈`, text: SOON } : TODAY;
  return (
    <View style={styles.birthday}>
      <TopLineRow
        color={roles.primary}
        icon="gift"
        title={title}
        text={isOpen ? '' : text}
        press={{ isOpen, onPress: () => setOpen(!isOpen) }}
        close={{ label: 'Close birthday', onPress: close }}
      />
      {isOpen && (
        <>
          <Text variant="caption">{text}</Text>
          <Places userId={section.userId} days={days} onOpen={section.onOpenEventById} />
        </>
      )}
    </View>
  );
}

interface PlacesProps {
  userId: string;
  days: number;
  onOpen: (eventId: string) => void;
}

function Places({ userId, days, onOpen }: PlacesProps) {
  const stands = useStanding();
  const { state, value, reload } = useRead(`${userId} ${days}`, () => readBirthdayPlaces(userId, days));
  const events = value?.filter(stands) ?? [];
  return (
    <ListStates
      state={state}
      label="Places to celebrate"
      empty="No upcoming events matching your scene in your area."
      onRetry={reload}
      skeleton={<Skeleton height={140} />}
    >
      {events.length > 0 && (
        <Rail label="Where to celebrate">
          {events.map((event) => (
            <TopLineTile
              key={event.id}
              event={event}
              line={{ text: getEventCategoryLabel(event).toUpperCase() }}
              onPress={() => onOpen(event.id)}
            />
          ))}
        </Rail>
      )}
    </ListStates>
  );
}

const styles = StyleSheet.create({ birthday: { gap: ROW_GAP } });
