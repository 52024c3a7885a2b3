import { StyleSheet, View } from 'react-native';
import { useMinute } from '../core/hooks/useMinute';
import type { NowPlayingEntry } from '../data/events/night/nowPlaying';
import { openScreen } from '../shell/screens';
import type { EventSlotProps } from '../shell/slots';
import { SPACING, useColors } from '../theme';
import { DarkTheme } from '../theme/DarkTheme';
import { Icon } from '../ui/Icon';
import { ListRow } from '../ui/ListRow';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { PulseDot } from './PulseDot';
import { useNowPlaying } from './useNowPlaying';

type Props = Pick<EventSlotProps, 'event' | 'userId' | 'rights'>;

/** Shows the current act on the event's picture. Organizers tap it to change the act. */
export default function NowPlayingBar(props: Props) {
  return (
    <DarkTheme>
      <NowPlayingContent {...props} />
    </DarkTheme>
  );
}

function NowPlayingContent({ event, userId, rights }: Props) {
  const nowPlaying = useNowPlaying(event.id, userId);
  const onPress = rights.isOrganiser ? () => void openScreen('setNowPlaying', { event }) : undefined;
  if (nowPlaying?.entry) {
    const { entry, isLastKnown } = nowPlaying;
    const content = <Line entry={entry} isLastKnown={!!isLastKnown} />;
    const label = `Now playing: ${entry.song_title || 'set'} by ${entry.artist_name}`;
    return onPress ? (
      <PressableScale accessibilityLabel={label} onPress={onPress} style={styles.bar}>
        {content}
      </PressableScale>
    ) : (
      <View accessible role="img" aria-label={label} style={styles.bar}>
        {content}
      </View>
    );
  }
  // Without a current act, organizers still need this row to set the first one.
  return (
    nowPlaying &&
    onPress && (
      <ListRow
        icon="music"
        title="Set Now Playing"
        onPress={onPress}
        style={[styles.bar, styles.invitation]}
      />
    )
  );
}

function Line({ entry, isLastKnown }: { entry: NowPlayingEntry; isLastKnown: boolean }) {
  const colors = useColors();
  const now = useMinute();
  const { artist_name, song_title, started_at } = entry;
  const minutes = started_at && Math.max(0, Math.floor((Number(now) - Date.parse(started_at)) / 60_000));
  return (
    <>
      <PulseDot color={isLastKnown ? colors.muted : colors.primary} />
      <View style={styles.words}>
        <View style={styles.first}>
          <Text variant="row" numberOfLines={1} style={styles.artist}>
            {artist_name}
          </Text>
          <Text variant="over" color={isLastKnown ? 'muted' : 'primaryInk'}>
            {isLastKnown ? 'LAST KNOWN' : 'NOW PLAYING'}
          </Text>
        </View>
        {!!song_title && (
          <Text variant="caption" numberOfLines={1}>
            {song_title}
          </Text>
        )}
      </View>
      {minutes !== '' && minutes !== null && <Text variant="label">{minutes}m</Text>}
      <Icon name="music" size={20} color="text" />
    </>
  );
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.md,
    borderRadius: 14,
    backgroundColor: 'rgba(0,0,0,0.72)',
    paddingHorizontal: SPACING.lg,
    paddingVertical: SPACING.xs,
  },
  invitation: { gap: 0 },
  words: { flex: 1, minWidth: 0 },
  first: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.sm },
  artist: { maxWidth: '100%' },
});
