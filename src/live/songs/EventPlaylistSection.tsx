/*
 * Shows the requested songs of an event and leads a guest through requesting another one. A
 * request goes from the search sheet to the dedication dialog, with the selected track held here
 * between the two, and the list is reloaded once the dialog reports that it was stored. Votes,
 * played marks and removals go from the rows to usePlaylist. Asking for songs ends when the event
 * is unavailable or its door is closed, while the list itself stays visible.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isDoorClosed } from '../../data/events/eventHours';
import type { MusicTrack } from '../../data/events/night/musicService';
import { removeAsTeam } from '../../eventkit/contentMenu';
import { isEventUnavailable } from '../../eventkit/eventAvailability';
import { openSignIn } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { useStableOrder } from '../../ui/useStableOrder';
import { DedicationDialog } from './DedicationDialog';
import { PlaylistTrackRow } from './PlaylistTrackRow';
import { TrackSearchModal } from './TrackSearchModal';
import { usePlaylist } from './usePlaylist';

/** Song requests for the DJ, with votes. */
export default function EventPlaylistSection({ event, userId, rights }: EventSlotProps) {
  // Votes are looked up by track id through count and isOn, separately from the songs, and are
  // passed to each row as plain values.
  const { songs, playedCount, state, reload, count, isOn, toggle, markPlayed, remove } = usePlaylist(
    event.id,
    userId,
  );
  // Rows are drawn from this order, not straight from songs, and their rank is the position in it.
  // The touch props must stay on the view around the list, since they link the user's touches to
  // the ordering.
  const { rows, touch } = useStableOrder(songs);
  // Evaluated against the current time, so the request button and the texts can change while the
  // screen is open.
  const isAsking = useNow((now) => !isEventUnavailable(event) && !isDoorClosed(event, now));
  const [isSearching, setSearching] = useState(false);
  // Being set is what opens the dedication dialog, provided that the user is signed in. Null
  // closes it.
  const [selectedTrack, setSelectedTrack] = useState<MusicTrack | null>(null);
  return (
    <View role="region" aria-label="Song Requests" style={styles.section}>
      <View style={styles.head}>
        <Text variant="heading" style={styles.title}>
          Song Requests 🎧
        </Text>
        {isAsking && (
          <Button
            kind="ghost"
            icon="plus"
            label="Request a Song"
            onPress={() => (userId ? setSearching(true) : openSignIn('Sign in to request a song.'))}
          />
        )}
      </View>
      {(isAsking || playedCount > 0) && (
        <Text variant="caption">
          {[
            isAsking && 'Request songs for the DJ before the night — vote what gets played.',
            playedCount > 0 && `${playedCount} played ✓`,
          ]
            .filter(Boolean)
            .join('  ·  ')}
        </Text>
      )}
      <View {...touch}>
        <ListStates
          state={state}
          label="Song requests"
          onRetry={reload}
          empty={
            <View style={styles.empty}>
              <Text style={styles.sign}>🎵</Text>
              <Text variant="cardBody" color="muted" center>
                {isAsking
                  ? 'No requests yet. Request the first song and shape the night before it starts!'
                  : 'No songs were requested.'}
              </Text>
            </View>
          }
        >
          {rows.map((track, index) => (
            <PlaylistTrackRow
              key={track.id}
              track={track}
              rank={index + 1}
              votes={count(track.id)}
              voted={isOn(track.id)}
              canModerate={rights.canModerate}
              onVote={() => void (userId ? toggle(track.id) : openSignIn('Sign in to vote.'))}
              onMarkPlayed={() => void markPlayed(track)}
              onRemove={() => {
                // Shared by both ways of removal, so the same playlist call runs whether the
                // requester or the team removes the song.
                const removeTrack = () => void remove(track);
                // Requesters remove their own song directly, even if they also moderate. Another
                // person's song goes through the team's removal, which gets the same action and
                // reloads the list afterwards.
                if (track.is_mine) removeTrack();
                else
                  void removeAsTeam({ kind: 'song', id: track.id, remove: removeTrack, onRemoved: reload });
              }}
            />
          ))}
        </ListStates>
      </View>
      {isSearching && (
        <TrackSearchModal
          onClose={() => setSearching(false)}
          onSelect={(track) => {
            // The search closes in the same step in which the track is stored, so the two overlays
            // are not open together.
            setSearching(false);
            setSelectedTrack(track);
          }}
        />
      )}
      {selectedTrack && userId && (
        <DedicationDialog
          eventId={event.id}
          userId={userId}
          track={selectedTrack}
          onClose={(isStored) => {
            // Clearing the track unmounts the dialog, so the next request starts with an empty
            // message and a new id.
            setSelectedTrack(null);
            if (isStored) reload();
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  // With a wider gap, the button wraps at 390 px.
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.xs },
  title: { flexGrow: 1 },
  empty: { alignItems: 'center', gap: SPACING.sm, paddingVertical: 20 },
  sign: { fontSize: 32, lineHeight: 40 },
});
