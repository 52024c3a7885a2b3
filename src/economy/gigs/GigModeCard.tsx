import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useToday } from '../../core/hooks/useMinute';
import type { GigPost } from '../../data/economy/market';
import { toIntegrityScore } from '../../data/progress/integrity';
import { personDistanceText } from '../../data/ranking/discoveryManager';
import { useCurrency } from '../../device/useCurrency';
import { ReportButton } from '../../eventkit/ReportButton';
import { openProfile } from '../../shell/screens';
import { alpha, RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { useMisTapGuard } from '../../ui/useMisTapGuard';
import { scheduledTimeText } from '../bookings/bookingText';
import { gigCategoryOf } from './gigCategories';

interface Props {
  gig: GigPost;
  /** Resolves to whether the gig was accepted; the card shows it as accepted until then. */
  onAccept: (gig: GigPost) => Promise<boolean>;
  onClose: (gig: GigPost) => void;
  /** The viewer is in ghost or incognito mode or not discoverable, so others don't see their gigs. */
  isHidden: boolean;
}

/** A small paid job. Others can accept it; its author sees who did. */
export function GigModeCard({ gig, onAccept, onClose, isHidden }: Props) {
  const colors = useColors();
  const [isAccepting, setAccepting] = useState(false);
  const money = useCurrency().format;
  const today = useToday();
  const [isExpanded, setExpanded] = useState(false);
  const isIntentional = useMisTapGuard(gig.id);
  const { color, icon } = gigCategoryOf(gig.category);
  const isOwn = gig.takers !== null;
  const isAccepted = gig.is_accepted || isAccepting;
  const ink = colors.softInk(color);

  async function accept() {
    if (isAccepted || !isIntentional(false)) return;
    setAccepting(true);
    if (!(await onAccept(gig))) setAccepting(false);
  }

  return (
    <View
      role="article"
      aria-label={gig.title}
      style={[
        styles.card,
        {
          backgroundColor: colors.surface,
          borderColor: isAccepted ? alpha(colors.success, 0.5) : colors.edge,
        },
      ]}
    >
      <View aria-hidden style={[styles.bar, { backgroundColor: color }]} />
      {/* Pressing the text expands it: users must be able to read the whole job before they accept it. */}
      <PressableScale
        accessibilityLabel={[gig.title, gig.description].filter(Boolean).join('. ')}
        aria-expanded={isExpanded}
        scaleTo={1}
        onPress={() => setExpanded(!isExpanded)}
        style={styles.top}
      >
        <View aria-hidden style={[styles.sign, { backgroundColor: colors.soft(color) }]}>
          <Icon name={icon} size={20} color={ink} />
        </View>
        <View style={styles.text}>
          <Text variant="row" numberOfLines={isExpanded ? undefined : 1} style={styles.title}>
            {gig.title}
          </Text>
          <Text variant="caption" numberOfLines={isExpanded ? undefined : 2}>
            {gig.description || 'No description provided.'}
          </Text>
        </View>
      </PressableScale>
      <View style={styles.facts}>
        {!isOwn && (
          <View style={styles.fact}>
            <Icon name="map-pin" size={14} color={ink} />
            <Text variant="label" color={ink}>
              {gig.distance_km === null ? '? km' : personDistanceText(gig.distance_km)}
            </Text>
          </View>
        )}
        <View style={[styles.fact, styles.when]}>
          <Icon name="clock" size={14} color="muted" />
          <Text variant="label" numberOfLines={3} style={styles.shrinks}>
            {scheduledTimeText(gig.time_window, gig.created_at, today)}
          </Text>
        </View>
        {!isOwn && (
          <PressableScale
            accessibilityLabel={`Open @${gig.username}`}
            onPress={() => openProfile(gig.user_id, { username: gig.username, avatar_url: gig.avatar_url })}
            hitSlop={10}
            style={styles.fact}
          >
            <Avatar name={gig.username} url={gig.avatar_url} size={24} />
            <Text variant="label" numberOfLines={1} style={styles.shrinks}>
              {gig.username}
            </Text>
            <Icon name="shield" size={13} color={colors.ink('#06b6d4')} />
            <Text variant="label" color={colors.ink('#06b6d4')}>
              {toIntegrityScore(gig.social_integrity_score)}
            </Text>
          </PressableScale>
        )}
      </View>
      {gig.takers && gig.takers.length > 0 && (
        <View style={styles.takers}>
          <Icon name="check" size={16} color={colors.ink(colors.success)} />
          {gig.takers.map((taker) => (
            <PressableScale
              key={taker.id}
              accessibilityRole="link"
              accessibilityLabel={`Open @${taker.username}`}
              onPress={() => openProfile(taker.id, taker)}
              style={styles.taker}
            >
              <Text variant="label" color="primaryInk">
                @{taker.username}
              </Text>
            </PressableScale>
          ))}
        </View>
      )}
      {isOwn && (gig.takers?.length === 0 || isHidden) && (
        <Text variant="caption">
          {isHidden ? 'Others don’t find it while you hide.' : 'Nobody has taken it yet.'}
        </Text>
      )}
      <View style={[styles.foot, { borderTopColor: colors.line }]}>
        <Text variant="number" color={colors.ink(colors.success)} style={styles.text}>
          {money(gig.pay_rands ?? 0)}
        </Text>
        {!isOwn && <ReportButton kind="gig" id={gig.id} subject={`gig ${gig.title}`} />}
        {isOwn ? (
          <Button
            kind="secondary"
            label="Close Gig"
            onPress={() => isIntentional() && onClose(gig)}
            style={styles.button}
          />
        ) : (
          <Button
            kind="soft"
            color={isAccepted ? colors.success : undefined}
            icon={isAccepted ? 'check' : undefined}
            label={isAccepted ? 'Accepted' : 'Accept Gig'}
            haptic="select"
            onPress={() => void accept()}
            style={styles.button}
          />
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    flex: 1,
    borderWidth: 1,
    borderRadius: RADIUS.glass,
    padding: SPACING.md,
    gap: ROW_GAP,
    overflow: 'hidden',
  },
  bar: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 3 },
  top: { flexDirection: 'row', gap: ROW_GAP },
  sign: { width: 44, height: 44, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1, minWidth: 0 },
  title: { fontWeight: '800' },
  facts: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 16, rowGap: SPACING.sm },
  fact: { flexDirection: 'row', alignItems: 'center', gap: 6, minWidth: 0, maxWidth: '100%' },
  when: { flexGrow: 1 },
  shrinks: { flexShrink: 1 },
  takers: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: SPACING.sm },
  taker: { minHeight: 44, justifyContent: 'center' },
  foot: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: ROW_GAP,
    borderTopWidth: 1,
    paddingTop: ROW_GAP,
    marginTop: 'auto',
  },
  button: { minHeight: 44, borderRadius: 22 },
});
