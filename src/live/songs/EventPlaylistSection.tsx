import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { isDoorShut } from '../../data/events/eventHours';
import type { MusicTrack } from '../../data/events/night/musicService';
import { isOff } from '../../eventkit/isOff';
import { removeForTeam } from '../../eventkit/writtenMenu';
import { openSignIn } from '../../shell/doors';
import type { EventSection } from '../../shell/slots';
import { SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ListStates } from '../../ui/ListStates';
import { Text } from '../../ui/Text';
import { useSteadyOrder } from '../../ui/useSteadyOrder';
import { DedicationDialog } from './DedicationDialog';
import { PlaylistTrackRow } from './PlaylistTrackRow';
import { TrackSearchModal } from './TrackSearchModal';
import { useSongs } from './useSongs';

/** The songs that people ask the DJ for, and vote up. */
export default function EventPlaylistSection({ event, userId, rights }: EventSection) {
  const { songs, played, state, reload, count, isOn, toggle, mark, remove } = useSongs(event.id, userId);
  const { rows, touch } = useSteadyOrder(songs);
  const isAsking = useNow((now) => !isOff(event) && !isDoorShut(event, now));
  const [isSearching, setSearching] = useState(false);
  const [chosen, setChosen] = useState<MusicTrack | null>(null);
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
      <Text variant="caption">
        Request songs for the DJ before the night — vote what gets played.
        {played > 0 && `  ·  ${played} played ✓`}
      </Text>
      <View {...touch}>
        <ListStates
          state={state}
          label="Song requests"
          onRetry={reload}
          empty={
            <View style={styles.empty}>
              <Text style={styles.sign}>🎵</Text>
              <Text variant="cardBody" color="muted" center>
                No requests yet. Request the first song and shape the night before it starts!
              </Text>
            </View>
          }
        >
          {rows.map((track, at) => (
            <PlaylistTrackRow
              key={track.id}
              track={track}
              rank={at + 1}
              votes={count(track.id)}
              voted={isOn(track.id)}
              canModerate={rights.canModerate}
              onVote={() => void (userId ? toggle(track.id) : openSignIn('Sign in to vote.'))}
              onMarkPlayed={() => void mark(track)}
              onRemove={() => {
                const removeOne = () => void remove(track);
                if (track.is_mine) removeOne();
                else void removeForTeam({ kind: 'song', id: track.id, remove: removeOne, onGone: reload });
              }}
            />
          ))}
        </ListStates>
      </View>
      {isSearching && (
        <TrackSearchModal
          onClose={() => setSearching(false)}
          onSelect={(track) => {
            setSearching(false);
            setChosen(track);
          }}
        />
      )}
      {chosen && userId && (
        <DedicationDialog
          eventId={event.id}
          userId={userId}
          track={chosen}
          onClose={(isStored) => {
            setChosen(null);
            if (isStored) reload();
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { gap: SPACING.sm },
  // With a wider gap the button wraps at 390 px.
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.xs },
  title: { flexGrow: 1 },
  empty: { alignItems: 'center', gap: SPACING.sm, paddingVertical: 20 },
  sign: { fontSize: 32, lineHeight: 40 },
});
