/*
 * Searches for songs as the user types and hands the pressed one to the parent. The typed text
 * becomes a query after a pause, or at once on submit, and a changed query starts a new read.
 * Spinner, error, empty text and results are chosen by comparing the typed text with the query and
 * the state of the read.
 */
import { useEffect, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { MusicService, type MusicTrack } from '../../data/events/night/musicService';
import { useRead } from '../../data/kit/useRead';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { InlineError } from '../../ui/InlineError';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { SearchField } from '../../ui/SearchField';
import { Text } from '../../ui/Text';
import { SongCover } from './SongCover';

/**
 * Each keystroke restarts this wait. With letters typed at 0 and 200 ms, one query is set at 620
 * ms.
 */
const DEBOUNCE_MS = 420;
const MAX_RESULTS = 12;

interface TrackSearchModalProps {
  onClose: () => void;
  onSelect: (track: MusicTrack) => void;
}

/** Searches the music catalogue while typing. */
export function TrackSearchModal({ onClose, onSelect }: TrackSearchModalProps) {
  const colors = useColors();
  const [text, setText] = useState('');
  /** Search text after typing has paused. */
  const [query, setQuery] = useState('');
  useEffect(() => {
    // Emptied text skips the wait, so the old query is dropped without delay. Spaces alone count
    // as empty.
    const timer = setTimeout(() => setQuery(text.trim()), text.trim() ? DEBOUNCE_MS : 0);
    // Cancels the pending query when the text changes or the sheet closes.
    return () => clearTimeout(timer);
  }, [text]);
  // The query is the key of the read. Tracks default to an empty list, so the checks below work
  // before a result arrives.
  const {
    state,
    value: tracks = [],
    reload,
  } = useRead(query, () => MusicService.search(query, 'spotify', MAX_RESULTS));

  const isTyped = !!text.trim();
  // The comparison covers the pause before a search starts, when the read still holds results for
  // the previous query. Without it, those would appear under the new text. A trailing space
  // changes nothing, since both sides are trimmed.
  const isBusy = isTyped && (state === 'loading' || query !== text.trim());
  return (
    <Sheet title="Request a Song" maxHeight={0.88} onClose={onClose}>
      <SearchField
        autoFocus
        placeholder="Search for a track..."
        returnKeyType="search"
        value={text}
        onChangeText={setText}
        onSubmitEditing={() => setQuery(text.trim())}
      />
      <View style={styles.results}>
        {isBusy && (
          <ActivityIndicator color={colors.primaryInk} accessibilityLabel="Searching" style={styles.wait} />
        )}
        {!isBusy && isTyped && state === 'error' && (
          <InlineError title="Song search unavailable" onRetry={reload} />
        )}
        {!isBusy && state === 'ready' && !tracks.length && (
          <Text variant="cardBody" color="muted" center style={styles.wait}>
            {isTyped ? 'No results found' : 'Type to search tracks'}
          </Text>
        )}
        {!isBusy &&
          isTyped &&
          tracks.map((track, index) => (
            <PressableScale
              key={track.id}
              accessibilityLabel={[track.title, track.artist, track.durationFmt].filter(Boolean).join(', ')}
              scaleTo={0.98}
              onPress={() => onSelect(track)}
              style={[styles.track, index > 0 && { borderTopWidth: 1, borderTopColor: colors.line }]}
            >
              <SongCover url={track.thumbnail} />
              <View style={styles.words}>
                <Text variant="row">{track.title}</Text>
                <Text variant="caption">{track.artist}</Text>
              </View>
              <Text variant="caption">{track.durationFmt}</Text>
            </PressableScale>
          ))}
      </View>
    </Sheet>
  );
}

/**
 * The minimum height of the results keeps the sheet from collapsing while there is little or
 * nothing to list.
 */
const styles = StyleSheet.create({
  results: { minHeight: 240, paddingVertical: SPACING.sm },
  wait: { paddingVertical: SPACING.xl },
  track: {
    minHeight: 66,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingVertical: SPACING.sm,
  },
  words: { flex: 1, minWidth: 0 },
});
