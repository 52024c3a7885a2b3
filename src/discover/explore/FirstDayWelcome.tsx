import { StyleSheet } from 'react-native';
import { useMinute } from '../../core/hooks/useMinute';
import { DAY_MS } from '../../core/time/time';
import { openScreen } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { ROW_GAP, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { GlassView } from '../../ui/glass/GlassView';
import { FadeInView } from '../../ui/motion/FadeInView';
import { Text } from '../../ui/Text';

/** Greets new users on their first day. */
export function FirstDayWelcome() {
  const { user, profile } = useAuth();
  const now = useMinute();
  if (!user || !(now.getTime() - Date.parse(user.created_at) < DAY_MS)) return null;
  const name = (profile ?? user.user_metadata)?.display_name || profile?.username || 'Raroz';
  return (
    <FadeInView delay={300} style={styles.room}>
      <GlassView style={styles.card}>
        <Text variant="cardTitle">{`Welcome, ${name}! 👑`}</Text>
        <Text variant="cardBody" color="muted">
          You've unlocked the vibe economy. Find your first yolv or hire a crew today.
        </Text>
        <Button kind="soft" label="Start Discovery" onPress={() => openScreen('services', {})} />
      </GlassView>
    </FadeInView>
  );
}

const styles = StyleSheet.create({
  room: { marginBottom: ROW_GAP },
  card: { padding: SPACING.md, gap: SPACING.sm },
});
