/*
 * Sheet with the playback and display settings for the reels. It keeps no draft: every control
 * writes straight to ReelsPreferences, and the values on show are read back through
 * useReelPreferences. Rows of chips all go through `Choices`, which translates between typed
 * options and the string keys of ChipRow. The zoom buttons exist only while the aspect ratio is
 * 'zoom'.
 */
import { StyleSheet, View } from 'react-native';
import { VISUAL_FILTERS } from '../data/reels/reelMetadata';
import {
  ASPECT_RATIOS,
  PLAYBACK_SPEEDS,
  type ReelsPlayerState,
  ReelsPreferences,
} from '../data/reels/reelsPreferences';
import { SPACING } from '../theme';
import { Button } from '../ui/Button';
import { ChipRow } from '../ui/ChipRow';
import { FieldGroup } from '../ui/form/FieldGroup';
import { IconButton } from '../ui/IconButton';
import { Sheet } from '../ui/overlay/Sheet';
import { Text } from '../ui/Text';
import { ToggleRow } from '../ui/ToggleRow';
import { useReelPreferences } from './useReelPreferences';

const CAPTION_SIZES = ['small', 'medium', 'large'] as const;
/**
 * `first` is the level set on choosing the zoom ratio. From 1.4, steps of 0.2 land on both limits
 * exactly, at 1 and at 3.
 */
const ZOOM_RANGE = { least: 1, most: 3, step: 0.2, first: 1.4 };

/**
 * Each key must name an on/off preference, since it both reads the value and writes it.
 */
const TOGGLES = [
  { key: 'autoAdvance', title: 'Auto-Advance to Next Reel' },
  { key: 'cleanView', title: 'Immersive Clean Screen Mode' },
  {
    key: 'backgroundPlay',
    title: 'Background Play',
    caption: 'Keep listening when the app is minimized or the screen is locked',
  },
] as const;

/** Changes a preference for all reels immediately; it is stored on this device. */
const setPreference = <K extends keyof ReelsPlayerState>(key: K, value: ReelsPlayerState[K]) =>
  void ReelsPreferences.updatePreference(key, value);

export default function ReelsAdvancedSettingsSheet({ onClose }: { onClose: () => void }) {
  const preferences = useReelPreferences();
  const { speed, aspectRatio, zoomLevel, visualFilter, captionScale } = preferences;
  // Takes a signed step, so one function serves both buttons.
  const zoomBy = (by: number) => {
    // Clamps before rounding: a stored 2.9 plus 0.2 gives 3.1 and becomes 3. The buttons are
    // disabled at the limits, but a level between two steps could still overshoot.
    const next = Math.min(ZOOM_RANGE.most, Math.max(ZOOM_RANGE.least, zoomLevel + by));
    // Round to tenths: steps of 0.2 add up to 1.5999999999999999.
    setPreference('zoomLevel', Math.round(next * 10) / 10);
  };
  // The footer button only closes the sheet. By then the settings are already in effect, so
  // closing it any other way doesn't undo them.
  return (
    <Sheet
      title="Reels Advanced Controls"
      maxHeight={0.8}
      onClose={onClose}
      footer={<Button label="Apply Settings" onPress={onClose} />}
    >
      <View style={styles.groups}>
        <Choices
          label="Playback speed"
          options={PLAYBACK_SPEEDS}
          value={speed}
          nameOf={(option) => `${option}x`}
          onChange={(option) => setPreference('speed', option)}
        />
        <View style={styles.group}>
          <Choices
            label="Screen scale ratio"
            options={ASPECT_RATIOS}
            value={aspectRatio}
            nameOf={(option) => option.toUpperCase()}
            onChange={(option) => {
              // The ratio and the zoom level are separate preferences, so this choice can cause
              // two updates.
              setPreference('aspectRatio', option);
              // Choosing the zoom ratio starts at 1.4 and drops an earlier level. Other ratios
              // leave the stored level alone.
              if (option === 'zoom') setPreference('zoomLevel', ZOOM_RANGE.first);
            }}
          />
          {aspectRatio === 'zoom' && (
            <View style={styles.zoom}>
              <Text variant="row" style={styles.level}>
                Zoom Level: {zoomLevel.toFixed(1)}x
              </Text>
              <IconButton
                icon="minus"
                label="Zoom out"
                disabled={zoomLevel <= ZOOM_RANGE.least}
                onPress={() => zoomBy(-ZOOM_RANGE.step)}
              />
              <IconButton
                icon="plus"
                label="Zoom in"
                disabled={zoomLevel >= ZOOM_RANGE.most}
                onPress={() => zoomBy(ZOOM_RANGE.step)}
              />
            </View>
          )}
        </View>
        <Choices
          label="Visual color filter"
          options={VISUAL_FILTERS.map(({ id }) => id)}
          value={visualFilter}
          nameOf={(option) => VISUAL_FILTERS.find(({ id }) => id === option)?.label ?? option}
          onChange={(option) => setPreference('visualFilter', option)}
        />
        <FieldGroup label="Preferences">
          <View>
            {TOGGLES.map(({ key, ...row }) => (
              <ToggleRow
                key={key}
                {...row}
                value={preferences[key]}
                onChange={(on) => setPreference(key, on)}
              />
            ))}
          </View>
        </FieldGroup>
        <Choices
          label="Caption font size"
          options={CAPTION_SIZES}
          value={captionScale}
          nameOf={(option) => option.toUpperCase()}
          onChange={(option) => setPreference('captionScale', option)}
        />
      </View>
    </Sheet>
  );
}

/**
 * `nameOf` gives the visible label only; the value that is stored is the option itself.
 */
interface ChoicesProps<T> {
  label: string;
  options: readonly T[];
  value: T;
  nameOf: (option: T) => string;
  onChange: (option: T) => void;
}

/**
 * ChipRow works with string keys, so the chosen key is looked up among the options again. A speed
 * of 1.5 becomes the key "1.5" and reaches `onChange` as the number 1.5, not as text. Two options
 * must not have the same string form, or the first would be chosen for both. The cast holds
 * because the keys are made from these same options.
 */
const Choices = <T extends string | number>({ label, options, value, nameOf, onChange }: ChoicesProps<T>) => (
  <FieldGroup label={label}>
    <ChipRow
      wrap
      label={label}
      options={options.map((option) => ({ key: String(option), label: nameOf(option) }))}
      value={String(value)}
      onChange={(key) => onChange(options.find((option) => String(option) === key) as T)}
    />
  </FieldGroup>
);

/**
 * The level text takes the free width, which pushes the zoom buttons to the right edge.
 */
const styles = StyleSheet.create({
  groups: { gap: SPACING.lg },
  group: { gap: SPACING.sm },
  zoom: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  level: { flex: 1 },
});
