import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING, useRoles } from '../theme';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { PicturePill } from '../ui/PicturePill';
import { Text } from '../ui/Text';

const REASONS = [
  ['zap', 'Post in seconds — record now or upload a clip'],
  ['users', 'Land in everyone’s For You feed'],
  ['calendar', 'Tag an event to drive RSVPs to it'],
] as const;

function Whole({
  icon,
  title,
  line,
  children,
}: {
  icon: string;
  title: string;
  line: string;
  children?: ReactNode;
}) {
  const roles = useRoles();
  return (
    <View style={styles.page}>
      <Icon name={icon} size={40} color={roles.scrimInk(roles.primary)} />
      <Text variant="cardTitle" color="#ffffff" center style={styles.title}>
        {title}
      </Text>
      <Text color="#ffffff" center style={styles.line}>
        {line}
      </Text>
      {children}
    </View>
  );
}

interface NoReelsProps {
  hashtag: string | null;
  /** They are those that the viewer keeps. */
  isSaved: boolean;
  /** Missing while nothing can be posted. */
  onPost?: () => void;
}

/** In place of an empty list. */
export function NoReels({ hashtag, isSaved, onPost }: NoReelsProps) {
  const roles = useRoles();
  const create = onPost && (
    <Button
      label={hashtag ? 'Create a Reel' : 'Create your first reel'}
      accessibilityLabel="Create your first reel"
      icon="plus-circle"
      onPress={onPost}
      style={styles.button}
    />
  );
  if (hashtag)
    return (
      <Whole
        icon="film"
        title={`No #${hashtag.replace(/^#/, '')} reels yet`}
        line="Be the first to tag a reel with this — set the tone for it."
      >
        {create}
      </Whole>
    );
  if (isSaved)
    return (
      <Whole
        icon="bookmark"
        title="Nothing saved yet"
        line="Tap “Save” beside a reel, and you find it here."
      />
    );
  return (
    <Whole
      icon="film"
      title="Your stage is empty"
      line="Reels are 15‑second vibes from the night — the fastest way to show what an event actually felt like."
    >
      <View style={styles.reasons}>
        {REASONS.map(([icon, text]) => (
          <View key={icon} style={styles.reason}>
            <Icon name={icon} size={18} color={roles.scrimInk(roles.primary)} />
            <Text variant="cardBody" color="#ffffff" style={styles.shrink}>
              {text}
            </Text>
          </View>
        ))}
      </View>
      {create}
      {create && (
        <Text variant="small" color="#ffffff" center style={styles.line}>
          Takes 30 seconds · you can delete it anytime
        </Text>
      )}
    </Whole>
  );
}

export const ReelsUnread = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <Whole icon="wifi-off" title="Could not load reels" line={message}>
    <PicturePill icon="refresh-cw" label="Try Again" onPress={onRetry} style={styles.button} />
  </Whole>
);

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: SPACING.xl,
    backgroundColor: '#060809',
  },
  title: { marginTop: SPACING.xl },
  line: { marginTop: SPACING.sm, maxWidth: 330, opacity: 0.78 },
  reasons: { marginTop: SPACING.lg, gap: SPACING.md },
  reason: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
  shrink: { flexShrink: 1 },
  button: { marginTop: SPACING.lg },
});
