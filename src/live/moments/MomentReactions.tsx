import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Moments } from '../../data/events/night/moments';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';

const REACTION_LABELS = {
  '🔥': 'Fire',
  '❤️': 'Heart',
  '😍': 'In love',
  '🙌': 'Hands up',
  '💥': 'Boom',
  '👑': 'Crown',
};

/** Six emoji reactions, visible only to the moment's author. */
export function MomentReactions({ momentId }: { momentId: string }) {
  const { user } = useAuth();
  const [isOpen, setOpen] = useState(false);
  const react = (emoji: string) => {
    setOpen(false);
    if (user) void Moments.react(momentId, emoji);
    else openSignIn('Sign in to react to a moment');
  };
  return (
    <>
      {isOpen && (
        <View role="group" aria-label="Reactions" style={styles.signs}>
          {Object.entries(REACTION_LABELS).map(([emoji, name]) => (
            <PressableScale
              key={emoji}
              accessibilityLabel={name}
              haptic="select"
              onPress={() => react(emoji)}
              style={styles.sign}
            >
              <Text style={styles.emoji}>{emoji}</Text>
            </PressableScale>
          ))}
        </View>
      )}
      <PressableScale
        accessibilityLabel="React"
        accessibilityState={{ expanded: isOpen }}
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={[styles.react, isOpen && styles.open]}
      >
        <Text variant="row" color={isOpen ? '#000000' : '#ffffff'}>
          😊 React
        </Text>
      </PressableScale>
    </>
  );
}

const styles = StyleSheet.create({
  signs: {
    maxWidth: '100%',
    flexDirection: 'row',
    padding: 5,
    borderWidth: 1,
    borderRadius: 32,
    borderColor: 'rgba(255,255,255,0.2)',
    backgroundColor: 'rgba(0,0,0,0.6)',
  },
  sign: { width: 52, height: 52, flexShrink: 1, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 30, lineHeight: 40 },
  react: {
    minHeight: 48,
    justifyContent: 'center',
    paddingHorizontal: SPACING.xl,
    borderWidth: 1,
    borderRadius: 24,
    borderColor: 'rgba(255,255,255,0.2)',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
  open: { backgroundColor: '#ffffff' },
});
