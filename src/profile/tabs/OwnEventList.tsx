import { showToast } from '../../core/toast';
import type { Event } from '../../data/records';
import { EventListRow } from '../../eventkit/EventListRow';
import type { ProfileSlotProps } from '../../shell/slots';
import { EmptyListCard } from './EmptyListCard';
import { ExpandableList } from './ExpandableList';
import { useOwnEvents } from './useOwnEvents';

interface EventListConfig {
  label: string;
  empty: { icon: string; title: string; text: string; onPress?: () => void };
  /** Label at the end of a row; by default the vibe count. */
  mark?: { icon: string; label: string };
  host?: (event: Event) => string | null | undefined;
  /** Number of rows shown initially. */
  first?: number;
}

const EVENT_LISTS = {
  saved: {
    label: 'Saved',
    empty: {
      icon: 'bookmark',
      title: 'No saved events yet',
      text: 'Bookmark yolvs from the feed',
      onPress: () => showToast('Head over to Explore to find more Zuzez!'),
    },
    mark: { icon: 'bookmark', label: 'Saved' },
  },
  vibed: {
    label: 'Vibed',
    empty: {
      icon: 'zap',
      title: 'No vibed events yet',
      text: 'Zap events in the feed to vibe',
      onPress: () => showToast('Zap events in the feed to vibe!'),
    },
  },
  followed: {
    label: 'Following',
    empty: {
      icon: 'bell-off',
      title: "You're not following any events yet.",
      text: 'Tap Follow on any event to track it here.',
    },
    mark: { icon: 'bell', label: 'Following' },
    first: 40,
  },
  coHosted: {
    label: 'Co-Host',
    empty: {
      icon: 'users',
      title: 'Not co-hosting any events yet',
      text: 'Get invited by an organiser',
    },
    mark: { icon: 'users', label: 'Co-Host' },
    host: ({ profiles }) => profiles?.username,
  },
} satisfies Record<string, EventListConfig>;

/** Events that the user saved, vibed, follows or co-hosts. */
export function OwnEventList({ kind, ...slotProps }: ProfileSlotProps & { kind: keyof typeof EVENT_LISTS }) {
  const list = useOwnEvents(kind, slotProps);
  const { label, empty, mark, host, first }: EventListConfig = EVENT_LISTS[kind];
  return (
    <ExpandableList
      list={list}
      label={label}
      first={first}
      empty={<EmptyListCard {...empty} />}
      renderRow={(event) => <EventListRow key={event.id} event={event} mark={mark} host={host?.(event)} />}
    />
  );
}
