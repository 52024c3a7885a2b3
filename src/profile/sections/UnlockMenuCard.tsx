/*
 * Lists what the user's score has unlocked so far and what the next level will add. One number,
 * the vibe_score of the user's own profile row, yields the level name, the unlocked entries and
 * the locked ones, so the parts of the card agree. Without a profile row nothing is drawn.
 */
import { StyleSheet, View } from 'react-native';
import { getVibeLevel, nextUnlocks, unlockedSoFar } from '../../data/progress/levels';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { SettingsPanel } from '../SettingsPanel';

/**
 * Caps only the locked entries; the unlocked ones are listed in full.
 */
const MAX_UPCOMING_UNLOCKS = 6;

/** The user's level and the unlocks of the next one. */
export default function UnlockMenuCard() {
  const colors = useColors();
  const row = useOwnProfileRow();
  // The hooks stand above this return because React needs the same hooks in the same order at each
  // render.
  if (!row) return null;
  const score = row.vibe_score;
  // "next" is both a text and a switch: it completes the heading "Unlock at …", and when it is
  // empty, the heading and the locked entries are left out together.
  const { name, next } = getVibeLevel(score);
  const green = colors.ink(colors.success);
  return (
    <SettingsPanel>
      <View style={styles.row}>
        <Icon name="unlock" size={18} color="primaryInk" />
        <Text variant="row" color="primaryInk" role="heading" style={styles.text}>
          Your Powers
        </Text>
        <Text variant="caption">{name}</Text>
      </View>
      {unlockedSoFar(score).map(({ key, label, icon, earned }) => (
        <View key={key} style={styles.row}>
          <Icon name={icon} size={16} color={green} />
          <Text variant="cardBody" style={styles.text}>
            {label}
          </Text>
          {earned && <Icon name="shield" size={14} color={green} />}
        </View>
      ))}
      {next && (
        <>
          <Text variant="over" style={styles.next}>
            Unlock at {next}
          </Text>
          {nextUnlocks(score)
            .slice(0, MAX_UPCOMING_UNLOCKS)
            .map(({ key, label }) => (
              <View key={key} style={styles.row}>
                <Icon name="lock" size={16} color="muted" />
                <Text variant="cardBody" color="muted" style={styles.text}>
                  {label}
                </Text>
              </View>
            ))}
        </>
      )}
    </SettingsPanel>
  );
}

const styles = StyleSheet.create({
  row: { minHeight: 24, flexDirection: 'row', alignItems: 'center', gap: ROW_GAP },
  text: { flex: 1, minWidth: 0 },
  next: { marginTop: SPACING.sm },
});
