/*
 * Gathers what decides who can see and find the user: the Safety Center, the privacy switches, the
 * disappear button, the identity modes, the search radius and the blocked list. Most parts keep
 * their own state or open another screen. The card itself holds the radius, which it shares
 * between the chips and the search button, and reads the hiding state to decide whether the
 * disappear tile is offered.
 */
import { StyleSheet, View } from 'react-native';
import { withKmUnit } from '../../core/text/numbers';
import { useIdentity } from '../../shell/identity/useIdentity';
import { openScreen } from '../../shell/screens';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { descriptionProps } from '../../ui/descriptionProps';
import { Icon } from '../../ui/Icon';
import { ListRow } from '../../ui/ListRow';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { SettingsPanel } from '../SettingsPanel';
import { UndoDisappear } from '../safety/UndoDisappear';
import { useDisappear } from '../safety/useDisappear';
import { PrivacyModes } from './PrivacyModes';
import { PrivacySwitches } from './PrivacySwitches';
import { RADIUS_OPTIONS, useSearchRadius } from './searchRadius';

/** The user's visibility and the "disappear" button. */
export function PrivacyCard() {
  const colors = useColors();
  // While this is "going", the disappear tile is left out, so the action cannot be started again
  // from here during that time. Every other value keeps the tile.
  const { hidden } = useIdentity();
  const vanish = useDisappear();
  // One number serves the chips, the button's text and the directory it opens, so the search uses
  // the distance that the button names. The chips use string keys, so the number is converted on
  // the way in and out.
  const [radius, setRadius] = useSearchRadius();
  return (
    <SettingsPanel rows icon="shield" title="Privacy & Discovery">
      <Tile
        icon="shield"
        title="Safety Center"
        caption="How you're protected + Disappear now"
        label="Open the Safety Center"
        textColor={colors.primaryInk}
        background={colors.tint}
        chevron
        onPress={() => openScreen('safety', {})}
      />
      <View>
        <PrivacySwitches />
      </View>
      {hidden !== 'going' && (
        <Tile
          icon="eye-off"
          title="Disappear now"
          caption="Instantly go invisible everywhere — Ghost + cleared presence"
          label="Disappear now — go invisible across the app"
          textColor={colors.softInk(colors.danger)}
          background={colors.soft(colors.danger)}
          onPress={() => void vanish()}
        />
      )}
      <UndoDisappear />
      <Text variant="over" style={styles.label}>
        Identity mode
      </Text>
      <PrivacyModes />
      <Text variant="over" style={styles.label}>
        Discover radius
      </Text>
      <ChipRow
        label="Discover radius"
        options={RADIUS_OPTIONS}
        value={String(radius)}
        onChange={(km) => setRadius(Number(km))}
        bleed={GUTTER}
      />
      <Button
        kind="soft"
        icon="users"
        label={`Find Ravazu within ${withKmUnit(radius)}`}
        wide
        onPress={() => openScreen('directory', { nearKm: radius })}
      />
      <ListRow icon="user-x" title="Blocked people" onPress={() => openScreen('blockedPeople', {})} />
    </SettingsPanel>
  );
}

/**
 * What a coloured tile needs. The caller passes finished colours, so the tile knows nothing of why
 * one is tinted and another looks like a warning.
 */
interface TileProps {
  icon: string;
  title: string;
  /**
   * Shown below the title and also handed to `descriptionProps`, apart from the spoken name.
   */
  caption: string;
  /**
   * The name for screen readers. It can say more than the title, such as what opens or what the
   * action does.
   */
  label: string;
  /**
   * Colours the icon, the title and the chevron alike; the caption keeps its own colour.
   */
  textColor: string;
  background: string;
  /**
   * Marks a tile that leads to another screen. The disappear tile acts on the spot and has none.
   */
  chevron?: boolean;
  onPress: () => void;
}

/**
 * A large button with an icon and two lines of text. The whole surface is one pressable with one
 * spoken label, so the texts inside need no handlers of their own.
 */
function Tile({ icon, title, caption, label, textColor, background, chevron, onPress }: TileProps) {
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityLabel={label}
      {...descriptionProps(caption)}
      onPress={onPress}
      scaleTo={0.98}
      style={[styles.tile, { backgroundColor: background }]}
    >
      <Icon name={icon} size={20} color={textColor} />
      <View style={styles.text}>
        <Text variant="row" color={textColor}>
          {title}
        </Text>
        <Text variant="caption">{caption}</Text>
      </View>
      {chevron && <Icon name="chevron-right" size={17} color={textColor} />}
    </PressableScale>
  );
}

/**
 * The text column takes the space that is left, and its `minWidth` of 0 lets it shrink, so a long
 * caption wraps instead of pushing the chevron out. The tile has a minimum height and no fixed
 * one, so it can grow with its text.
 */
const styles = StyleSheet.create({
  tile: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderRadius: RADIUS.input,
    paddingHorizontal: SPACING.md,
    paddingVertical: 10,
  },
  text: { flex: 1, minWidth: 0 },
  label: { marginTop: SPACING.sm },
});
