import { StyleSheet } from 'react-native';
import { SmartImage } from '../../ui/media/SmartImage';

/** A song's cover, or a note in its place. */
export const SongCover = ({ url }: { url: string | null }) => (
  <SmartImage source={url} fallbackIcon="music" style={styles.cover} />
);

const styles = StyleSheet.create({ cover: { width: 48, height: 48, borderRadius: 10 } });
