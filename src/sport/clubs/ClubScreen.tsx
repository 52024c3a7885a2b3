/*
 * Shows a club's full page, with all data and server actions coming from `useClubPage`. Until a
 * club is available, a simple sheet shows loading, an error or “not found”; afterwards the header,
 * figures and tabs appear. Members, awards and history can each be missing on their own, in which
 * case their tab offers a retry while the rest of the page stays usable. Owners get buttons to
 * invite, edit and remove members, and other members can leave. Retries, pull to refresh and a
 * stored edit all go through the same `reload`.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { ScreenProps } from '../../shell/screens';
import { GUTTER, PAGE_BOTTOM_SPACE, ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { EmptyListMessage } from '../../ui/form/EmptyListMessage';
import { Icon } from '../../ui/Icon';
import { InlineError } from '../../ui/InlineError';
import { ListStates } from '../../ui/ListStates';
import { Sheet } from '../../ui/overlay/Sheet';
import { PullToRefresh } from '../../ui/PullToRefresh';
import { ScreenHeader } from '../../ui/ScreenHeader';
import { ScrollableTabs } from '../../ui/ScrollableTabs';
import { Skeleton } from '../../ui/Skeleton';
import { StatRow } from '../../ui/StatRow';
import { Text } from '../../ui/Text';
import { ClubAwardList } from './ClubAwards';
import { ClubCreateModal } from './ClubCreateModal';
import { ClubHeader } from './ClubHeader';
import { ClubResults } from './ClubResults';
import { ClubRoster } from './ClubRoster';
import { inviteToClub } from './inviteToClub';
import { useClubPage } from './useClubPage';

/**
 * These keys link the items of `ScrollableTabs` to the blocks rendered below them. A new tab needs
 * a key here, an item and a block.
 */
type ClubTab = 'overview' | 'roster' | 'awards' | 'history';
/**
 * The overview takes this many entries from the start of `history`, in the order received. With 5
 * results it shows 3, and the History tab shows all 5 with points.
 */
const MAX_LATEST_RESULTS = 3;

/**
 * An empty array is truthy and counts as ready, so a club without awards gets “No awards yet”,
 * while undefined data gives an error with a retry. No loading state is needed, because the tabs
 * render only once the club is there.
 */
const sectionState = (data: unknown) => (data ? 'ready' : 'error');
/**
 * A missing list gives the bare label rather than a false zero: undefined becomes “Roster”, an
 * empty list “Roster (0)” and twelve members “Roster (12)”.
 */
const labelWithCount = (label: string, list?: unknown[]) => (list ? `${label} (${list.length})` : label);

/** Page of a club with its members, awards and results. */
export default function ClubScreen({ clubId, onClose }: ScreenProps<'club'>) {
  const page = useClubPage(clubId);
  const [tab, setTab] = useState<ClubTab>('overview');
  // The edit dialog is mounted only while this is true, so each opening starts it afresh from the
  // current club.
  const [isEditing, setEditing] = useState(false);
  const { state, club, roster, awards, history, own: ownMembership, isOwner, reload } = page;
  /** Data shown when the user pulled to refresh. */
  const [refreshedClub, setRefreshedClub] = useState<typeof club>(null);
  // Remembers the club object on screen before reloading. The spinner shows while loading is under
  // way and that same object is still displayed; the comparison is by identity, so a newly loaded
  // object ends the match even if its values are equal. The initial null matches no displayed
  // club.
  const refresh = () => {
    setRefreshedClub(club);
    reload();
  };

  // This return must stay below the hooks above, because React needs them to run in the same order
  // on every render. Loading and error fill the page only while there is no club; once one is
  // present, a reload leaves the content in place whatever `state` says.
  if (!club)
    return (
      <Sheet kind="full" label="Club" header={<ScreenHeader title="" onBack={onClose} />} onClose={onClose}>
        {state === 'loading' ? (
          <View role="status" aria-busy aria-label="Loading" style={styles.page}>
            <Skeleton height={150} radius={18} />
            <Skeleton height={72} radius={18} />
          </View>
        ) : state === 'error' ? (
          <ErrorState
            title="This club could not be loaded"
            message="Check your connection and try again."
            onRetry={reload}
          />
        ) : (
          <EmptyState icon="shield" title="Club not found" />
        )}
      </Sheet>
    );

  // Pairs of icon and value for the overview. Empty values are skipped when rendered, and the “no
  // description” message also checks this list, so it does not appear above a ground or an
  // address.
  const facts = [
    ['map-pin', club.home_ground],
    ['mail', club.contact_email],
  ] as const;
  // The sheet's own scrolling, padding and header are turned off: the `ScrollView` inside carries
  // pull to refresh, `styles.scrolled` supplies the side padding and `ClubHeader` receives
  // `onClose`. The hint about requesting membership waits for the roster, so it is not shown when
  // the members are unavailable.
  return (
    <Sheet kind="full" label={club.name} header={null} scroll={false} padded={false} onClose={onClose}>
      <ScrollView
        keyboardShouldPersistTaps="handled"
        refreshControl={
          // Show the spinner only for a manual refresh, not for automatic reloads.
          <PullToRefresh refreshing={state === 'loading' && refreshedClub === club} onRefresh={refresh} />
        }
        contentContainerStyle={[styles.page, styles.scrolled]}
      >
        <ClubHeader
          club={club}
          role={ownMembership?.role}
          onLeave={ownMembership && !isOwner ? () => void page.leave() : undefined}
          onClose={onClose}
        />
        <StatRow
          stats={[
            { label: 'Members', value: club.members_count },
            { label: 'Events', value: club.events_count },
            { label: 'Trophies', value: club.trophies_count },
          ]}
        />
        {isOwner ? (
          <View style={styles.actions}>
            <Button
              icon="user-plus"
              label="Invite Player"
              onPress={() => inviteToClub(club, club.owner_id)}
              style={styles.main}
            />
            <Button kind="secondary" icon="edit-2" label="Edit Club" onPress={() => setEditing(true)} />
          </View>
        ) : (
          roster &&
          !ownMembership && (
            <Text variant="cardBody" color="muted">
              Request membership from club admin
            </Text>
          )
        )}
        <ScrollableTabs<ClubTab>
          label="Club"
          bleed={GUTTER}
          value={tab}
          onChange={setTab}
          items={[
            { key: 'overview', label: 'Overview' },
            { key: 'roster', label: labelWithCount('Roster', roster) },
            { key: 'awards', label: labelWithCount('Awards', awards) },
            { key: 'history', label: 'History' },
          ]}
        />
        {tab === 'overview' && (
          <>
            {!!club.bio && <Text>{club.bio}</Text>}
            {isOwner && !club.bio && (
              <Text variant="cardBody" color="muted">
                Say what your club is about: “Edit Club” adds a text, a banner and where you play.
              </Text>
            )}
            {!isOwner && !club.bio && history?.length === 0 && !facts.some(([, fact]) => fact) && (
              <EmptyListMessage emoji="🏟️" message="This club has no description yet" />
            )}
            {history === undefined && <InlineError title="Results unavailable" onRetry={reload} />}
            {!!history?.length && <ClubResults results={history.slice(0, MAX_LATEST_RESULTS)} />}
            {facts.map(
              ([icon, fact]) =>
                !!fact && (
                  <View key={icon} style={styles.fact}>
                    <Icon name={icon} size={18} color="muted" />
                    <Text selectable style={styles.main}>
                      {fact}
                    </Text>
                  </View>
                ),
            )}
          </>
        )}
        {tab === 'roster' && (
          <ListStates
            state={sectionState(roster)}
            label="Roster"
            onRetry={reload}
            empty={<EmptyListMessage emoji="👥" message="No members yet" />}
          >
            {!!roster?.length && (
              <ClubRoster
                members={roster}
                onRemove={isOwner ? (member) => void page.removeMember(member) : undefined}
              />
            )}
          </ListStates>
        )}
        {tab === 'awards' && (
          <ListStates
            state={sectionState(awards)}
            label="Awards"
            onRetry={reload}
            empty={<EmptyListMessage emoji="🏆" message="No awards yet" />}
          >
            {!!awards?.length && <ClubAwardList awards={awards} />}
          </ListStates>
        )}
        {tab === 'history' && (
          <ListStates
            state={sectionState(history)}
            label="History"
            onRetry={reload}
            empty={<EmptyListMessage emoji="🕐" message="No event history yet" />}
          >
            {!!history?.length && <ClubResults results={history} isFull />}
          </ListStates>
        )}
      </ScrollView>
      {isEditing && <ClubCreateModal club={club} onStored={reload} onClose={() => setEditing(false)} />}
    </Sheet>
  );
}

/**
 * The loading placeholder uses `page` alone, while the loaded page adds `scrolled` because its
 * sheet has no padding. `main` makes both the invite button and the text of a fact take the
 * remaining width.
 */
const styles = StyleSheet.create({
  page: { gap: GUTTER, paddingBottom: PAGE_BOTTOM_SPACE },
  scrolled: { paddingHorizontal: GUTTER },
  actions: { flexDirection: 'row', gap: ROW_GAP },
  main: { flex: 1 },
  fact: { minHeight: 32, flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
});
