/*
 * Shows an invitation card inside a section that starts closed. The user id gives a code, the code
 * a link, and the link the message, so the QR code, the copy buttons and the share options all
 * lead to the same invitation. The username only personalises the texts and may be missing.
 * Sharing tries the chosen route, and the messenger option falls back to the general share
 * function.
 */
import { useEffect, useEffectEvent } from 'react';
import { StyleSheet, View } from 'react-native';
import { SecurityService } from '../../core/backend/security';
import { showToast } from '../../core/toast';
import { copyText } from '../../device/clipboard';
import { shareViaMessenger } from '../../device/messenger';
import { useAuth } from '../../shell/session/useAuth';
import type { ProfileSlotProps } from '../../shell/slots';
import { GUTTER, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { CollapsibleSection } from '../../ui/CollapsibleSection';
import { Icon } from '../../ui/Icon';
import { Lazy } from '../../ui/lazyComponent';
import { PressableScale } from '../../ui/PressableScale';
import { shareOrCopy } from '../../ui/shareOrCopy';
import { Text } from '../../ui/Text';
import { useOwnProfileRow } from '../page/useOwnProfileRow';
import { generateReferralCode, microblogShareLink, referralLinkOf, referralText } from './referral';

/**
 * Used for the QR code and for the box around it, so the box keeps its full size even before the
 * code is drawn.
 */
const QR_CODE_SIZE = 200;
/**
 * The QR module is imported when this function is called, not together with this file. Defined
 * outside the component, the function stays the same between renders.
 */
const loadQrCode = () => import('../../ui/QrCode');

/** Invites friends with a QR code or link. */
export default function InviteFriendsSection({ userId }: ProfileSlotProps) {
  return (
    <CollapsibleSection title="Invite Friends" icon="gift" defaultOpen={false}>
      <ReferralCard userId={userId} />
    </CollapsibleSection>
  );
}

function ReferralCard({ userId }: { userId: string }) {
  const colors = useColors();
  const { profile, refreshProfile } = useAuth();
  // The effect event calls the latest refreshProfile without being a dependency, so the effect
  // below can keep its empty list and run on mount only, not whenever the function changes.
  const refresh = useEffectEvent(refreshProfile);
  // Refresh the count: friends may have joined since the app started.
  useEffect(() => void refresh(), []);

  const username = useOwnProfileRow()?.username;
  // A missing count becomes 0, which hides the "joined" badge just as a real 0 does.
  const joinedCount = profile?.referral_count ?? 0;
  const code = generateReferralCode(userId);
  const link = referralLinkOf(code);
  const text = referralText(username, link);
  // May be empty, in which case the list below has no Twitter entry.
  const post = microblogShareLink(text);
  // Returns nothing and doesn't wait for the share to finish, so it can serve both as a button
  // action and as a fallback.
  const share = () => void shareOrCopy({ message: text, title: 'Join Dav Orozo' });
  // Copies the bare link, whereas sharing sends the whole message. Either outcome shows a toast,
  // so a failed copy doesn't go unnoticed.
  const copy = async () =>
    (await copyText(link))
      ? showToast('Link copied!', 'success')
      : showToast('Could not copy — share it manually.', 'error');

  // The filter removes the empty value that a missing post leaves in the list; without it,
  // destructuring the entries while rendering could fail. Labels must stay unique, as they are
  // also the React keys.
  const shareOptions = [
    {
      label: 'WhatsApp',
      icon: 'message-square',
      color: '#25D366',
      // The general share function runs only if shareViaMessenger resolves to a falsy value, so a
      // successful share doesn't open a second dialog.
      go: async () => (await shareViaMessenger(text)) || share(),
    },
    post && {
      label: 'Twitter',
      icon: 'twitter',
      color: '#1DA1F2',
      go: () => SecurityService.safeOpenURL(post),
    },
    { label: 'Copy Link', icon: 'link', color: '#8b5cf6', go: copy },
    { label: 'More', icon: 'share-2', color: '#f59e0b', go: share },
  ].filter((shareOption) => !!shareOption);

  // The name plate covers the middle of the QR code. Correction level H is the strongest that QR
  // codes have and lets scanners recover the covered part, so lowering it or enlarging the plate
  // can make the code unreadable. The link row leaves out the scheme for display only; the QR
  // code, the copied text and the accessibility label keep the full link.
  return (
    <View style={styles.card}>
      {joinedCount > 0 && (
        <View style={[styles.joined, { backgroundColor: colors.soft(colors.success) }]}>
          <Icon name="users" size={14} color={colors.softInk(colors.success)} />
          <Text variant="label" color={colors.softInk(colors.success)}>
            {joinedCount} joined
          </Text>
        </View>
      )}
      <View role="img" aria-label={`QR code of ${link}`} style={styles.paper}>
        <View style={styles.code}>
          <Lazy load={loadQrCode} props={{ text: link, size: QR_CODE_SIZE, correction: 'H' as const }} />
        </View>
        <View style={[styles.plate, { backgroundColor: colors.primary }]}>
          <Text variant="small" color={colors.onPrimary} numberOfLines={1}>
            @{username || 'zuzez'}
          </Text>
        </View>
      </View>
      <Text variant="caption" center>
        Scan to join {username ? `@${username} ` : ''}on Dav Orozo
      </Text>
      <Text
        variant="title"
        color="primaryInk"
        accessibilityRole="text"
        center
        selectable
        style={styles.letters}
      >
        {code}
      </Text>
      <Text variant="over">Share to</Text>
      <View style={styles.ways}>
        {shareOptions.map(({ label, icon, color, go }) => (
          <PressableScale
            key={label}
            accessibilityRole="button"
            accessibilityLabel={label}
            onPress={() => void go()}
            style={[styles.way, { backgroundColor: colors.soft(color) }]}
          >
            <Icon name={icon} size={20} color={colors.softInk(color)} />
            <Text variant="small" color={colors.softInk(color)} numberOfLines={1}>
              {label}
            </Text>
          </PressableScale>
        ))}
      </View>
      <PressableScale
        accessibilityRole="button"
        accessibilityLabel={`Copy ${link}`}
        onPress={() => void copy()}
        scaleTo={0.98}
        style={[styles.link, { backgroundColor: colors.fill }]}
      >
        <Icon name="link" size={16} color="muted" />
        <Text variant="cardBody" color="muted" numberOfLines={1} style={styles.address}>
          {link.replace(/^https?:\/\//, '')}
        </Text>
        <Icon name="copy" size={16} color="primaryInk" />
      </PressableScale>
    </View>
  );
}

/**
 * The paper is white in any theme, to keep the contrast that scanners need. The plate is taken out
 * of the layout, so it doesn't push the code aside, and the paper's centring places it in the
 * middle. Its maximum width of 120 against a code of 200 limits how much a long username can
 * cover.
 */
const styles = StyleSheet.create({
  card: { alignItems: 'center', gap: ROW_GAP },
  joined: {
    minHeight: 28,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: ROW_GAP,
    borderRadius: 14,
  },
  paper: {
    padding: GUTTER,
    borderRadius: RADIUS.glass,
    backgroundColor: '#ffffff',
    alignItems: 'center',
    justifyContent: 'center',
  },
  code: { width: QR_CODE_SIZE, height: QR_CODE_SIZE },
  plate: {
    position: 'absolute',
    maxWidth: 120,
    paddingHorizontal: SPACING.sm,
    paddingVertical: SPACING.xs,
    borderRadius: RADIUS.badge,
    borderWidth: 3,
    borderColor: '#ffffff',
    pointerEvents: 'none',
  },
  letters: { letterSpacing: 4 },
  ways: { alignSelf: 'stretch', flexDirection: 'row', gap: SPACING.sm },
  way: {
    flex: 1,
    minWidth: 0,
    minHeight: 60,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.xs,
    borderRadius: RADIUS.input,
  },
  link: {
    alignSelf: 'stretch',
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    paddingHorizontal: SPACING.md,
    borderRadius: RADIUS.input,
  },
  address: { flex: 1, minWidth: 0 },
});
