/*
 * Shows one player in a full sheet: card, chips, action buttons, career and recent ratings. The
 * data and the follow, claim and note actions come from `usePlayerCard`; the component itself
 * keeps just two flags, for the open rating panel and the open edit form. The body tests `player`
 * before `state`, so a card at hand is drawn whatever the state says, and the skeleton, the error
 * and "Player not found" are for when there is none. After a rating or an edit the whole card is
 * read again, and the new values reach the sections as props.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { groupThousands } from '../../core/text/numbers';
import { formatRating, playerName, playerOVR } from '../../data/sport/talentConfig';
import { ReportButton } from '../../eventkit/ReportButton';
import type { ScreenProps } from '../../shell/screens';
import { GUTTER, PAGE_BOTTOM_SPACE, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { Chip } from '../../ui/Chip';
import { Column } from '../../ui/Column';
import { EmptyState } from '../../ui/EmptyState';
import { ErrorState } from '../../ui/ErrorState';
import { IconButton } from '../../ui/IconButton';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { Skeleton } from '../../ui/Skeleton';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Text } from '../../ui/Text';
import { CareerSections } from './CareerSections';
import { PlayerCardFront } from './PlayerCardFront';
import { PlayerEditModal } from './PlayerEditModal';
import { RatePlayerPanel } from './RatePlayerPanel';
import { RecentRatings } from './RecentRatings';
import { type CardPlayer, usePlayerCard } from './usePlayerCard';

/**
 * Builds the two lines of the shared message from the player as this viewer sees it, so a name or
 * age merged in by `readPlayerCard` is the one that counts here.
 */
const playerShareText = (player: CardPlayer) => {
  const { career_goals, career_events, career_apps, career_rating } = player;
  // `||` passes over 0 as well as null. With null goals, 0 events and 12 apps the second line
  // starts with "0 goals · 12 events": the apps stand in for an event count of zero.
  return [
    `${playerName(player)} — ${playerOVR(player)} OVR on Dav Orozo 🏆`,
    `${career_goals || 0} goals · ${career_events || career_apps || 0} events · ${formatRating(career_rating)} avg rating. Rovor them on Dav Orozo.`,
  ].join('\n');
};

/** Card of one player with rating, career and reviews. */
export default function PlayerProfileModal({ playerId, onClose }: ScreenProps<'talent'>) {
  // The retry buttons under "Career unavailable" and "Ratings unavailable" share this one
  // `reload`, so retrying one section reads the whole card again.
  const card = usePlayerCard(playerId);
  // The Rate button toggles this flag, but the panel also needs `!card.isMine`, so it goes away if
  // the card turns out to be the viewer's own. The panel is mounted on opening and copies
  // `card.ownRating` into its fields at that moment.
  const [isRating, setRating] = useState(false);
  // The flag alone doesn't open the form: it also needs a player and editable details, which
  // supply the birth date. Saving reloads the card but leaves this flag as it is; `onClose` resets
  // it.
  const [isEditing, setEditing] = useState(false);
  // `own` is set if the viewer may edit the card, which is wider than `isMine`, as that also needs
  // a claimed card. An editor of an unclaimed card therefore gets Edit next to Follow and Rate,
  // and no report button.
  const { state, player, career, ratings, follows, userId, noun, own: editableDetails } = card;

  // Missing data is told apart by its kind. Ratings that are `undefined` show an error with a
  // retry, while null or an empty list shows nothing. Age is compared with null, so that an age of
  // 0 would still get a chip, whereas an empty region gets none. One follower reads "1 follower",
  // and 0 reads "0 followers".
  return (
    <Sheet
      kind="full"
      label={noun}
      onClose={onClose}
      header={
        <Column style={styles.header}>
          <IconButton kind="plain" icon="x" label="Close" iconSize={22} onPress={onClose} />
          <Text variant="heading">{noun}</Text>
          <View style={styles.balance}>
            {!!player && !editableDetails && <ReportButton kind="card" id={playerId} subject="this card" />}
          </View>
        </Column>
      }
    >
      {player ? (
        <View style={styles.page}>
          <PlayerCardFront player={player} />
          <View style={styles.chips}>
            {player.age !== null && <Chip icon="calendar" label={`${player.age} yrs`} />}
            {!!player.region && <Chip icon="map-pin" label={player.region} />}
            <Chip
              icon="users"
              label={`${groupThousands(player.follower_count)} ${player.follower_count === 1 ? 'follower' : 'followers'}`}
            />
          </View>
          {!card.isMine && (
            <View style={styles.actions}>
              <Button
                kind={follows ? 'secondary' : 'primary'}
                icon={follows ? 'check' : 'plus'}
                label={follows ? 'Following' : 'Follow Player'}
                onPress={card.follow}
                style={styles.main}
              />
              {card.canClaim && (
                <Button kind="secondary" icon="award" label="This is me" onPress={() => void card.claim()} />
              )}
            </View>
          )}
          <View style={styles.actions}>
            {!card.isMine && (
              <Button
                kind="secondary"
                icon="star"
                label="Rate"
                onPress={() => setRating(!isRating)}
                style={styles.main}
              />
            )}
            {!!editableDetails && (
              <Button
                kind="secondary"
                icon="edit-2"
                label="Edit"
                onPress={() => setEditing(true)}
                style={styles.main}
              />
            )}
            <Button
              kind="secondary"
              icon="share-2"
              label="Share"
              onPress={() => void shareOrCopy({ message: playerShareText(player) })}
              style={styles.main}
            />
          </View>
          {isRating && !card.isMine && (
            <RatePlayerPanel
              playerId={playerId}
              userId={userId}
              noun={noun}
              previousRating={card.ownRating}
              onRated={() => {
                // Unmounts the panel, so that the next opening starts from the reloaded rating
                // instead of the old field contents.
                setRating(false);
                // Brings in the viewer's new rating along with the player's figures and the list
                // of recent ratings, which the panel doesn't change itself.
                card.reload();
              }}
            />
          )}
          {career ? (
            <CareerSections {...career} hasPlayed={!!(player.career_events || player.career_apps)} />
          ) : (
            <InlineError title="Career unavailable" onRetry={card.reload} />
          )}
          {ratings === undefined && <InlineError title="Ratings unavailable" onRetry={card.reload} />}
          {!!ratings?.length && (
            <RecentRatings
              ratings={ratings}
              onRemoveNote={card.canRemoveNotes ? card.removeNote : undefined}
            />
          )}
        </View>
      ) : state === 'loading' ? (
        <View role="status" aria-busy aria-label="Loading" style={styles.page}>
          <Skeleton height={470} radius={22} style={styles.face} />
          <Skeleton height={52} radius={16} />
        </View>
      ) : state === 'error' ? (
        <ErrorState
          title="This card could not be loaded"
          message="Check your connection and try again."
          onRetry={card.reload}
        />
      ) : (
        <EmptyState icon="user-x" title="Player not found" />
      )}
      {isEditing && player && editableDetails && (
        <PlayerEditModal
          player={player}
          birthDate={editableDetails.date_of_birth}
          onSaved={card.reload}
          onClose={() => setEditing(false)}
        />
      )}
    </Sheet>
  );
}

/**
 * `balance` has a fixed width and is rendered even without the report button, so the title keeps
 * its place between the two sides. `main` lets buttons share the free width of their row; "This is
 * me" goes without it and keeps its natural width beside Follow.
 */
const styles = StyleSheet.create({
  header: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: SPACING.xs,
  },
  balance: { width: 44, alignItems: 'center' },
  page: { gap: GUTTER, paddingTop: SPACING.sm, paddingBottom: PAGE_BOTTOM_SPACE },
  face: { alignSelf: 'center', maxWidth: 400 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: SPACING.sm },
  actions: { flexDirection: 'row', gap: SPACING.sm },
  main: { flexGrow: 1 },
});
