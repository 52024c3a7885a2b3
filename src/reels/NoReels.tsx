/*
 * Fills the reels page when there is nothing to play: no reels for a hashtag, nothing saved, an
 * empty feed or a failed load. The four cases share one centred layout and differ in icon, texts
 * and what they put below them. The hashtag is checked before the saved list, so it wins if both
 * are set.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { PicturePill } from '../ui/PicturePill';
import { Text } from '../ui/Text';

/**
 * Pairs of icon and text. The icon is also the React key, so each may occur just once.
 */
const POSTING_REASONS = [
  ['zap', 'Post in seconds — record now or upload a clip'],
  ['users', 'Land in everyone’s For You feed'],
  ['calendar', 'Tag an event to drive RSVPs to it'],
] as const;

/**
 * White text on the near-black page colour set in the styles, whatever the theme; only the icon
 * takes its colour from the theme.
 */
function FullPageMessage({
  icon,
  title,
  text,
  children,
}: {
  icon: string;
  title: string;
  text: string;
  children?: ReactNode;
}) {
  const colors = useColors();
  return (
    <View style={styles.page}>
      <Icon name={icon} size={40} color={colors.scrimInk(colors.primary)} />
      <Text variant="cardTitle" color="#ffffff" center style={styles.title}>
        {title}
      </Text>
      <Text color="#ffffff" center style={styles.line}>
        {text}
      </Text>
      {children}
    </View>
  );
}

interface NoReelsProps {
  hashtag: string | null;
  /** The list shows the viewer's saved reels. */
  isSaved: boolean;
  /** Undefined if the user can't post. */
  onPost?: () => void;
}

export function NoReels({ hashtag, isSaved, onPost }: NoReelsProps) {
  const colors = useColors();
  // Stays undefined without `onPost`. React renders nothing for it, so the hashtag page can
  // include it unchecked, and the empty feed also drops the note about the 30 seconds.
  const create = onPost && (
    <Button
      label={hashtag ? 'Create a Reel' : 'Create your first reel'}
      accessibilityLabel="Create your first reel"
      icon="plus-circle"
      onPress={onPost}
      style={styles.button}
    />
  );
  // Strips one leading # before adding its own: both "#techno" and "techno" give "No #techno reels
  // yet".
  if (hashtag)
    return (
      <FullPageMessage
        icon="film"
        title={`No #${hashtag.replace(/^#/, '')} reels yet`}
        text="Be the first to tag a reel with this — set the tone for it."
      >
        {create}
      </FullPageMessage>
    );
  // Offers no button to post, since a new reel wouldn't fill the list of saved ones.
  if (isSaved)
    return (
      <FullPageMessage
        icon="bookmark"
        title="Nothing saved yet"
        text="Tap “Save” beside a reel, and you find it here."
      />
    );
  // The general case, with reasons for posting. They also show to users who can't post.
  return (
    <FullPageMessage
      icon="film"
      title="Your stage is empty"
      text="Reels are 15‑second vibes from the night — the fastest way to show what an event actually felt like."
    >
      <View style={styles.reasons}>
        {POSTING_REASONS.map(([icon, text]) => (
          <View key={icon} style={styles.reason}>
            <Icon name={icon} size={18} color={colors.scrimInk(colors.primary)} />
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
    </FullPageMessage>
  );
}

/**
 * Used when loading failed rather than returned nothing; `message` comes from the caller and the
 * button calls `onRetry`.
 */
export const ReelsError = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <FullPageMessage icon="wifi-off" title="Could not load reels" text={message}>
    <PicturePill icon="refresh-cw" label="Try Again" onPress={onRetry} style={styles.button} />
  </FullPageMessage>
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
