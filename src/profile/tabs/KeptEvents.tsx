/*
 * Serves four lists of events through one component. The kind picks both the data, through a hook,
 * and an entry in a table with the label, the empty card and the row details. A further list
 * therefore starts with an entry in that table.
 */
import { tell } from '../../core/tell';
import type { Event } from '../../data/records';
import { ListedEvent } from '../../eventkit/ListedEvent';
import type { OwnSection } from '../../shell/slots';
import { EmptyCard } from './EmptyCard';
import { LongList } from './LongList';
import { useOwnEvents } from './useOwnEvents';

interface Kind {
  label: string;
  empty: { icon: string; title: string; line: string; onPress?: () => void };
  /** What a row says at its end; how often the event was vibed when left out. */
  mark?: { icon: string; label: string };
  /**
   * Reads the host's name out of an event. Kinds without it pass undefined to their rows.
   */
  host?: (event: Event) => string | null | undefined;
  /** So many show at first. */
  first?: number;
}

/**
 * Checked against Kind with satisfies rather than annotated, so the four names survive as literal
 * keys and the kind prop accepts nothing else.
 */
const KINDS = {
  saved: {
    label: 'Saved',
    empty: {
      icon: 'bookmark',
      title: 'No saved events yet',
      line: 'Bookmark yolvs from the feed',
      // The tap only shows a hint; it does not move the person to another screen.
      onPress: () => tell('Head over to Explore to find more Zuzez!'),
    },
    mark: { icon: 'bookmark', label: 'Saved' },
  },
  vibed: {
    label: 'Vibed',
    empty: {
      icon: 'zap',
      title: 'No vibed events yet',
      line: 'Zap events in the feed to vibe',
      onPress: () => tell('Zap events in the feed to vibe!'),
    },
  },
  followed: {
    label: 'Following',
    empty: {
      icon: 'bell-off',
      title: "You're not following any events yet.",
      line: 'Tap Follow on any event to track it here.',
    },
    mark: { icon: 'bell', label: 'Following' },
    first: 40,
  },
  coHosted: {
    label: 'Co-Host',
    empty: {
      icon: 'users',
      title: 'Not co-hosting any events yet',
      line: 'Get invited by an organiser',
    },
    mark: { icon: 'users', label: 'Co-Host' },
    // The joined profile may be absent, and the name is then undefined instead of an error.
    host: ({ profiles }) => profiles?.username,
  },
} satisfies Record<string, Kind>;

/** Events of others that the person keeps, vibed, follows or helps to run. */
export function KeptEvents({ kind, ...given }: OwnSection & { kind: keyof typeof KINDS }) {
  const list = useOwnEvents(kind, given);
  // Widened to Kind here because the entries differ: vibed has no mark, and only followed sets its
  // own first count. Without the annotation, reading a field that some entries lack would not
  // compile.
  const { label, empty, mark, host, first }: Kind = KINDS[kind];
  return (
    <LongList
      list={list}
      label={label}
      first={first}
      empty={<EmptyCard {...empty} />}
      renderRow={(event) => <ListedEvent key={event.id} event={event} mark={mark} host={host?.(event)} />}
    />
  );
}
