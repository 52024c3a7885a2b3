/*
 * Lists acts as pressable rows, each followed by its songs, and reports the choice through
 * onChoose. Pressing an act sends its lineup id and name; pressing a song sends the same two
 * fields plus the song's id and title. While isBusy is set, the rows are disabled.
 */
import { StyleSheet, View } from 'react-native';
import type { NewNowPlaying, NowPlayingOption, SetlistSong } from '../data/events/night/nowPlaying';
import { SPACING } from '../theme';
import { Icon } from '../ui/Icon';
import { ListRow } from '../ui/ListRow';

interface Props {
  acts: NowPlayingOption[];
  isBusy: boolean;
  onChoose: (entry: NewNowPlaying) => void;
}

/** Acts to choose from, those with songs first. Each song can be selected as well. */
export function ActPicker({ acts, isBusy, onChoose }: Props) {
  // Two filters keep the given order within each group, and acts stays unchanged.
  const withSongs = acts.filter(({ songs }) => songs.length);
  const actsWithoutSongs = acts.filter(({ songs }) => !songs.length);
  return [...withSongs, ...actsWithoutSongs].map(({ id, name, role, stage, lineup_id, songs }) => {
    const act = { lineup_id, artist_name: name };
    // With songs, "DJ" on "Main" gives "DJ · Main"; without songs it gives "DJ". A missing role
    // means no caption, even if the stage is known.
    const caption = role && stage && songs.length ? `${role} · ${stage}` : (role ?? undefined);
    return (
      <View key={id}>
        <ListRow
          title={name}
          caption={caption}
          disabled={isBusy}
          chevron={false}
          end={<Icon name="play" size={18} color="primaryInk" />}
          onPress={() => onChoose(act)}
        />
        {songs.map((song) => (
          <SongRow
            key={song.id}
            song={song}
            isBusy={isBusy}
            onPress={() => onChoose({ ...act, setlist_id: song.id, song_title: song.song_title })}
          />
        ))}
      </View>
    );
  });
}

/**
 * Played songs are dimmed and ticked but can still be chosen. Only a null track number is left
 * out, so 0 would be printed.
 */
function SongRow({ song, isBusy, onPress }: { song: SetlistSong; isBusy: boolean; onPress: () => void }) {
  const { track_number, song_title, is_played } = song;
  return (
    <ListRow
      title={track_number === null ? song_title : `${track_number}. ${song_title}`}
      disabled={isBusy}
      chevron={false}
      end={is_played && <Icon name="check" size={16} color="muted" />}
      onPress={onPress}
      style={[styles.song, is_played && styles.played]}
    />
  );
}

const styles = StyleSheet.create({
  song: { paddingLeft: SPACING.lg },
  played: { opacity: 0.6 },
});
