/*
 * Searches for people around the user within a chosen radius and narrows the result by interest.
 * Each search first needs a position, then saves a privacy-adjusted form of it to the profile, and
 * then reads the nearby people and the blocked ids together. Radius changes lead to another read,
 * while the interest filter works on the people already loaded. The page keeps apart a missing
 * position, a failed search and an empty result, since each needs other advice.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { BlockManager } from '../../data/people/blockManager';
import { isOnline } from '../../data/people/isOnline';
import { DiscoveryManager, type NearbyPerson } from '../../data/ranking/discoveryManager';
import { LocationService } from '../../device/locationService';
import { type DoorProps, openConversation, openProfile } from '../../shell/doors';
import { useIdentity } from '../../shell/identity/useIdentity';
import { useAuth } from '../../shell/session/useAuth';
import { GUTTER, SPACING } from '../../theme';
import { ChipRow } from '../../ui/ChipRow';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { IconButton } from '../../ui/IconButton';
import { Sheet } from '../../ui/overlay/Sheet';
import { PersonRow } from '../../ui/PersonRow';
import { SkeletonRows } from '../../ui/Skeleton';
import { Text } from '../../ui/Text';
import { RADIUS_OPTIONS, useRadius } from './radius';

/**
 * The label doubles as the key, so the chosen chip's value is the very word that is searched for.
 */
const INTERESTS = ['Music', 'Art', 'Food', 'Sports', 'Tech', 'Fashion', 'Film', 'Dance'].map((label) => ({
  key: label,
  label,
}));

/**
 * Without a chosen interest everyone passes; with one, a person without interests does not. Case
 * is ignored and part of a word is enough, so "Art" also matches "martial arts".
 */
export const sharesInterest = ({ interests }: Pick<NearbyPerson, 'interests'>, interest: string | null) =>
  !interest || !!interests?.some((one) => one.toLowerCase().includes(interest.toLowerCase()));

/** People around the user, the nearest first as the backend gives them. */
export default function FindThemPage({ onClose }: DoorProps<'findThem'>) {
  const userId = useAuth().user?.id;
  const { applyLocationPrivacy } = useIdentity();
  // A number here, but the chips work with string keys, hence the conversion in both directions.
  const [radius, setRadius] = useRadius();
  const [interest, setInterest] = useState<string | null>(null);

  // User and radius are in the key because the result depends on both. The interest is left out,
  // so switching it needs no new position or request.
  const { state, value, reload } = useRead(`near:${userId}:${radius}`, async () => {
    if (!userId) return undefined;
    const fix = await LocationService.requestAndGet();
    // A marker of its own, so that a missing position leads to the request for permission and not
    // to "No one found nearby".
    if (!fix) return 'nowhere' as const;
    // The profile receives this result and not the raw position. When it is falsy, nothing is
    // saved, but the search still runs.
    const shown = applyLocationPrivacy(fix.lat, fix.lon);
    if (shown) void LocationService.saveToProfile(userId, shown.lat, shown.lon);
    // Neither read needs the other's answer, so they run side by side. The blocked ids must be
    // there before the list can be filtered.
    const [people, blocked] = await Promise.all([
      DiscoveryManager.findNearbyRavazu(userId, radius),
      BlockManager.getBlockedIds(userId),
    ]);
    // Removes the user and everyone they blocked. If `people` is nullish the result is undefined,
    // which differs from an empty list.
    return people?.filter(({ id }) => id !== userId && !blocked.includes(id));
  });
  // The value can also be undefined or the "nowhere" marker, and neither can be filtered. The
  // order of the backend is kept.
  const people = Array.isArray(value) ? value.filter((person) => sharesInterest(person, interest)) : [];

  return (
    <Sheet kind="full" title="Find Them" onClose={onClose}>
      <View style={styles.page}>
        <Text variant="over">Search radius</Text>
        <ChipRow
          label="Search radius"
          options={RADIUS_OPTIONS}
          value={String(radius)}
          onChange={(km) => setRadius(Number(km))}
          bleed={GUTTER}
        />
        <Text variant="over" style={styles.label}>
          Filter by interest
        </Text>
        <ChipRow
          mode="toggle"
          soft
          label="Filter by interest"
          options={INTERESTS}
          value={interest}
          onChange={setInterest}
          bleed={GUTTER}
        />
        {state === 'loading' && !value ? (
          <SkeletonRows count={5} avatar={46} />
        ) : state === 'error' ? (
          <ErrorState title="Search failed" message="Check your connection and try again." onRetry={reload} />
        ) : value === 'nowhere' ? (
          <EmptyState
            icon="map-pin"
            title="Where are you?"
            message="People nearby can only be found with your position. Allow it for this app."
            action={{ label: 'Try again', onPress: reload }}
          />
        ) : people.length ? (
          people.map((person) => <Person key={person.id} person={person} />)
        ) : (
          <EmptyState
            icon="users"
            title="No one found nearby"
            message={
              interest
                ? 'Try another interest, or a wider radius.'
                : 'Try a wider radius. Only people who let themselves be found are shown.'
            }
          />
        )}
      </View>
    </Sheet>
  );
}

/**
 * One row of the result. A ghost appears without the @ sign, and neither the row nor a message
 * button leads to the person.
 */
function Person({ person }: { person: NearbyPerson }) {
  const { id, username, avatar_url, distance_km, interests } = person;
  const isGhost = person.identity_mode === 'ghost';
  // The type check lets a distance of 0 through as "0.0 km away", where a truthiness test would
  // say "Nearby". A distance of 1.26 reads "1.3 km away".
  const away = typeof distance_km === 'number' ? `${distance_km.toFixed(1)} km away` : 'Nearby';
  return (
    <PersonRow
      avatar={{ name: username, url: avatar_url, size: 46, online: isOnline(person) }}
      title={isGhost ? username : `@${username}`}
      caption={[away, ...(interests ?? []).slice(0, 2)].join(' · ')}
      onPress={isGhost ? undefined : () => openProfile(id, { id, username, avatar_url })}
      end={
        !isGhost && (
          <IconButton
            kind="plain"
            icon="message-circle"
            label={`Message @${username}`}
            onPress={() => openConversation({ id, username, avatar_url })}
          />
        )
      }
    />
  );
}

const styles = StyleSheet.create({
  page: { gap: SPACING.sm, paddingTop: SPACING.sm },
  label: { marginTop: SPACING.sm },
});
