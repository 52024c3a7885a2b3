/*
 * Offers the team roles as a list in a sheet and reports the tapped one to the parent. It keeps no
 * state and assigns nothing itself: a tap goes to `onChoose`, while the Cancel button and the
 * sheet's own closing both go to `onClose`.
 */
import { StyleSheet, View } from 'react-native';
import type { EventRole } from '../../data/events/eventRoles';
import { SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { Sheet } from '../../ui/overlay/Sheet';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TEAM_ROLE_KEYS, TEAM_ROLES } from './teamRoles';

interface RolePickerProps {
  username: string;
  /**
   * Runs straight on the tap, without a confirmation step. `onClose` is not called after it, so
   * the parent has to take the sheet away.
   */
  onChoose: (role: EventRole) => void;
  onClose: () => void;
}

export function RolePicker({ username, onChoose, onClose }: RolePickerProps) {
  const colors = useColors();
  return (
    <Sheet title={`Assign role to @${username}`} closeButton={false} onClose={onClose}>
      {TEAM_ROLE_KEYS.map((role, index) => {
        // Label and description are also joined for screen readers, which then announce one button
        // such as "Scanner, Scan tickets at the door".
        const { label, description, color, icon, material } = TEAM_ROLES[role];
        // The divider belongs to the words and not to the whole row, so it starts to the right of
        // the disc. Index 0 has none, so four roles get three lines.
        return (
          <PressableScale
            key={role}
            accessibilityLabel={`${label}, ${description}`}
            haptic="light"
            scaleTo={0.98}
            onPress={() => onChoose(role)}
            style={styles.role}
          >
            <View style={[styles.disc, { backgroundColor: colors.soft(color) }]}>
              <Icon name={icon} material={material} size={20} color={colors.softInk(color)} />
            </View>
            <View style={[styles.words, index > 0 && { borderTopWidth: 1, borderTopColor: colors.line }]}>
              <View style={styles.text}>
                <Text variant="row" color={colors.ink(color)}>
                  {label}
                </Text>
                <Text variant="caption">{description}</Text>
              </View>
              <Icon name="chevron-right" size={17} color="muted" />
            </View>
          </PressableScale>
        );
      })}
      <Button wide kind="secondary" label="Cancel" onPress={onClose} style={styles.cancel} />
    </Sheet>
  );
}

/**
 * Stretching makes the words as tall as the row, which puts their top border on the row's edge.
 * The disc opts out with `alignSelf`, and its radius of 22 is half of 44, making it a circle.
 */
const styles = StyleSheet.create({
  role: { minHeight: 64, flexDirection: 'row', alignItems: 'stretch', gap: SPACING.md, borderRadius: 8 },
  disc: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
  },
  words: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  text: { flex: 1, minWidth: 0, gap: 2 },
  cancel: { marginTop: SPACING.md },
});
