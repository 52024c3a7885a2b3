import { StyleSheet } from 'react-native';
import { SmartImage } from '../../ui/media/SmartImage';

/** Song cover, or a music icon if the song has no cover. */
export const SongCover = ({ url }: { url: string | null }) => (
  <SmartImage source={url} fallbackIcon="music" style={styles.cover} />
);

const styles = StyleSheet.create({ cover: { width: 48, height: 48, borderRadius: 10 } });
