import { StyleSheet, View } from 'react-native';
import { useRoles } from '../theme';
import { Icon } from '../ui/Icon';
import { SmartImage } from '../ui/media/SmartImage';
import type { PickedItem } from './form';

/** A picked photo or video, small and square. */
export function MediaThumb({ item, size }: { item: PickedItem; size: number }) {
  const roles = useRoles();
  const box = { width: size, height: size, borderRadius: 12 };
  const mark = item.problem ? 'alert-circle' : item.type === 'video' ? 'play' : null;
  return (
    <View style={box}>
      {item.type === 'video' ? (
        <View style={[box, { backgroundColor: roles.fillStrong }]} />
      ) : (
        <SmartImage source={item.uri} style={box} accessibilityLabel={item.name} />
      )}
      {mark && (
        <View style={styles.middle}>
          <View
            style={[styles.disc, { backgroundColor: item.problem ? roles.dangerSolid : roles.scrimSoft }]}
          >
            <Icon name={mark} size={16} color="#ffffff" />
          </View>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  middle: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  disc: { width: 32, height: 32, borderRadius: 16, alignItems: 'center', justifyContent: 'center' },
});
