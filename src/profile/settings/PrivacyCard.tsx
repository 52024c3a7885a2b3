import { StyleSheet, View } from 'react-native';
import { inKm } from '../../core/text/grouped';
import { openDoor } from '../../shell/doors';
import { useIdentity } from '../../shell/identity/useIdentity';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { described } from '../../ui/described';
import { Icon } from '../../ui/Icon';
import { ListRow } from '../../ui/ListRow';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { Panel } from '../Panel';
import { useDisappear } from '../safety/useDisappear';
import { WayBack } from '../safety/WayBack';
import { PrivacyModes } from './PrivacyModes';
import { PrivacySwitches } from './PrivacySwitches';
import { RADIUS_OPTIONS, useRadius } from './radius';

/** Who sees the user, and the way out of sight. */
export function PrivacyCard() {
  const roles = useRoles();
  const { hidden } = useIdentity();
  const vanish = useDisappear();
  const [radius, setRadius] = useRadius();
  return (
    <Panel rows icon="shield" title="Privacy & Discovery">
      <Tile
        icon="shield"
        title="Safety Center"
        caption="How you're protected + Disappear now"
        label="Open the Safety Center"
        ink={roles.primaryInk}
        ground={roles.tint}
        chevron
        onPress={() => openDoor('safety', {})}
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
          ink={roles.softInk(roles.danger)}
          ground={roles.soft(roles.danger)}
          onPress={() => void vanish()}
        />
      )}
      <WayBack />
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
        label={`Find Ravazu within ${inKm(radius)}`}
        wide
        onPress={() => openDoor('directory', { nearKm: radius })}
      />
      <ListRow icon="user-x" title="Blocked people" onPress={() => openDoor('blockedPeople', {})} />
    </Panel>
  );
}

interface TileProps {
  icon: string;
  title: string;
  caption: string;
  label: string;
  ink: string;
  ground: string;
  chevron?: boolean;
  onPress: () => void;
}

function Tile({ icon, title, caption, label, ink, ground, chevron, onPress }: TileProps) {
  return (
    <PressableScale
      accessibilityRole="button"
      accessibilityLabel={label}
      {...described(caption)}
      onPress={onPress}
      scaleTo={0.98}
      style={[styles.tile, { backgroundColor: ground }]}
    >
      <Icon name={icon} size={20} color={ink} />
      <View style={styles.text}>
        <Text variant="row" color={ink}>
          {title}
        </Text>
        <Text variant="caption">{caption}</Text>
      </View>
      {chevron && <Icon name="chevron-right" size={17} color={ink} />}
    </PressableScale>
  );
}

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
