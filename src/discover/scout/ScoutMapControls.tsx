import { StyleSheet, View, type ViewStyle } from 'react-native';
import { useColors } from '../../theme';
import { IconButton } from '../../ui/IconButton';
import type { ScoutState } from './useScout';

interface Props {
  scout: ScoutState;
  /** Zoom buttons for devices with a mouse. */
  onZoom?: (steps: 1 | -1) => void;
}

/** Buttons over the map, on an opaque background. */
export function ScoutMapControls({ scout, onZoom }: Props) {
  const colors = useColors();
  const solid = { backgroundColor: colors.surface, borderWidth: 1, borderColor: colors.line };
  return (
    <View style={onZoom ? styles.column : styles.row}>
      <IconButton
        icon="crosshair"
        label="Center map on my location"
        haptic=""
        onPress={() => void scout.center()}
        style={solid}
      />
      <CrewFilterButton scout={scout} style={solid} />
      {onZoom && (
        <View style={[styles.zoom, solid]}>
          <IconButton icon="plus" label="Zoom in" kind="plain" onPress={() => onZoom(1)} />
          <View style={[styles.line, { backgroundColor: colors.line }]} />
          <IconButton icon="minus" label="Zoom out" kind="plain" onPress={() => onZoom(-1)} />
        </View>
      )}
    </View>
  );
}

/** Toggles between all events and those where followed people are going. */
export function CrewFilterButton({ scout, style }: { scout: ScoutState; style?: ViewStyle }) {
  return (
    <IconButton
      icon="users"
      label={scout.crewOnly ? 'Show all events' : 'Show crew events only'}
      kind={scout.crewOnly ? 'solid' : 'fill'}
      haptic=""
      onPress={() => void scout.toggleCrew()}
      style={!scout.crewOnly && style}
    />
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8 },
  column: { gap: 8 },
  zoom: { marginTop: 8, borderRadius: 22, alignItems: 'center' },
  line: { width: 20, height: 1 },
});
