import { ActivityIndicator, StyleSheet, type TextInputInstance, View } from 'react-native';
import { MAX_LENGTHS } from '../core/text/limits';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../theme';
import { DataCredit } from '../ui/DataCredit';
import { descriptionProps } from '../ui/descriptionProps';
import { Icon } from '../ui/Icon';
import { IconButton } from '../ui/IconButton';
import { PressableScale } from '../ui/PressableScale';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import type { PostEventForm } from './usePostEvent';

interface VenueFieldsProps {
  post: PostEventForm;
  problemRef: (input: TextInputInstance | null) => void;
  isMissing: boolean;
}

/** Fields for the venue, its map position and the city. */
export function VenueFields({ post, problemRef, isMissing }: VenueFieldsProps) {
  const { form, set, isFilled, geocoding, pinLocation } = post;
  return (
    <View style={styles.fields}>
      <TextField
        ref={problemRef}
        label={form.posterMode ? 'Venue / Address (optional)' : 'Venue / Address *'}
        placeholder="Full address or venue name..."
        hint="Everybody sees this. At home? Enter the suburb."
        valid={isFilled('address')}
        value={form.address}
        onChangeText={(address) => set({ address })}
        characterLimit={MAX_LENGTHS['events.venue_name']}
        hasError={isMissing}
        returnKeyType="done"
      />
      <MapPinRow
        lat={form.lat}
        lon={form.lon}
        isLocating={geocoding}
        onPress={() => void pinLocation()}
        // Only a position pinned by hand can be cleared. A geocoded one changes with the address.
        onClear={form.locatedFor === null ? () => set({ lat: null, lon: null }) : undefined}
      />
      {form.lat !== null && form.locatedFor !== null && <DataCredit source="places" />}
      <TextField
        label="City"
        placeholder="e.g. Johannesburg, Cape Town..."
        valid={isFilled('city')}
        value={form.city}
        onChangeText={(city) => set({ city })}
        characterLimit={MAX_LENGTHS['events.city']}
        style={styles.city}
      />
    </View>
  );
}

interface MapPinRowProps {
  lat: number | null;
  lon: number | null;
  isLocating: boolean;
  onPress: () => void;
  onClear?: () => void;
}

function MapPinRow({ lat, lon, isLocating, onPress, onClear }: MapPinRowProps) {
  const colors = useColors();
  const hasPosition = lat !== null && lon !== null;
  const ink = hasPosition ? colors.softInk(colors.success) : colors.primaryInk;
  const title = isLocating ? 'Finding coordinates…' : hasPosition ? 'Location Found' : 'Pin Exact Spot (GPS)';
  const detail = hasPosition
    ? `${lat.toFixed(5)}, ${lon.toFixed(5)}`
    : 'Auto-detected from address · tap to use GPS';
  return (
    <View>
      <PressableScale
        accessibilityLabel={title}
        {...descriptionProps(hasPosition ? 'Uses the place where you are instead' : detail)}
        accessibilityState={{ busy: isLocating, disabled: isLocating }}
        disabled={isLocating}
        scaleTo={0.98}
        onPress={onPress}
        style={[
          styles.spot,
          hasPosition && !!onClear && styles.withClear,
          { backgroundColor: hasPosition ? colors.soft(colors.success) : colors.fill },
        ]}
      >
        {isLocating ? (
          <ActivityIndicator size={20} color={ink} />
        ) : (
          <Icon name={hasPosition ? 'check-circle' : 'map-pin'} color={ink} />
        )}
        <View style={styles.text}>
          <Text variant="row">{title}</Text>
          {!isLocating && (
            <Text variant="caption" numberOfLines={2} style={hasPosition && styles.figures}>
              {detail}
            </Text>
          )}
        </View>
      </PressableScale>
      {hasPosition && !!onClear && (
        <IconButton
          kind="plain"
          icon="x"
          iconSize={16}
          label="Remove exact spot"
          onPress={onClear}
          style={styles.clear}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: SPACING.sm },
  city: { marginTop: ROW_GAP },
  spot: {
    minHeight: 56,
    borderRadius: RADIUS.input,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: SPACING.md,
    paddingVertical: SPACING.sm,
  },
  withClear: { paddingRight: 52 },
  clear: { position: 'absolute', right: 6, top: 6 },
  text: { flex: 1, minWidth: 0 },
  figures: { fontVariant: ['tabular-nums'], letterSpacing: 0.3 },
});
