import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import { alpha, COLUMN, ROW_GAP, SPACING, useRoles } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { useColumn } from '../../ui/Column';
import { Icon } from '../../ui/Icon';
import { animated } from '../../ui/motion/animated';
import { swinging } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { LateSheet } from '../../ui/overlay/LateSheet';
import { PressableScale } from '../../ui/PressableScale';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { FeedPeople } from '../people';

const sheet = () => import('./MutualsOnlineSheet');

const PULSE = animated({
  frames: { from: { transform: [{ scale: 0.6 }] }, to: { transform: [{ scale: 1 }] } },
  animationDuration: 900,
  ...swinging,
});

/** How many mutuals are online; a tap shows who. */
export function MutualsOnline({ count, people }: FeedPeople['online']) {
  const roles = useRoles();
  const still = useReducedMotion();
  const [isOpen, setOpen] = useState(false);
  // Beside the feed the words need all of it.
  const hasRoom = useColumn() > COLUMN.side;
  const words = count === 1 ? 'mutual online' : 'mutuals online';
  return (
    <>
      <PressableScale
        accessibilityLabel={`${count} ${words}`}
        scaleTo={0.98}
        onPress={() => setOpen(true)}
        style={styles.row}
      >
        <View style={styles.live} aria-hidden>
          <MotionView
            style={[styles.halo, { backgroundColor: alpha(roles.success, 0.25) }, !still && PULSE]}
          />
          <StatusDot />
        </View>
        <Text variant="row" numberOfLines={1} style={styles.words}>
          <Text variant="row" color={roles.ink(roles.success)} style={styles.count}>
            {shortCount(count)}
          </Text>
          {`  ${words}`}
        </Text>
        <AvatarStack people={people.map(faceOf)} max={3} ground={roles.surface} />
        {hasRoom && count > people.length && (
          <View style={[styles.more, { backgroundColor: roles.fillStrong }]}>
            <Text variant="small" color="text">
              +{shortCount(count - people.length)}
            </Text>
          </View>
        )}
        <Icon name="chevron-right" size={17} color="muted" />
      </PressableScale>
      {isOpen && <LateSheet load={sheet} given={{ onClose: () => setOpen(false) }} />}
    </>
  );
}

const faceOf = ({ id, username, avatar_url }: FeedPeople['online']['people'][number]) => ({
  id,
  name: username,
  url: avatar_url,
});

const styles = StyleSheet.create({
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    paddingHorizontal: SPACING.md,
  },
  live: { width: 16, height: 16, alignItems: 'center', justifyContent: 'center', marginRight: 4 },
  halo: { position: 'absolute', inset: 0, borderRadius: 8 },
  words: { flex: 1, minWidth: 0, marginRight: ROW_GAP - SPACING.sm },
  more: { minHeight: 24, justifyContent: 'center', paddingHorizontal: 6, borderRadius: 12, marginLeft: -4 },
  count: { fontWeight: '900' },
});
