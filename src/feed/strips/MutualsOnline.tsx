import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { shortCount } from '../../core/text/shortCount';
import { alpha, COLUMN_WIDTH, ROW_GAP, SPACING, useColors } from '../../theme';
import { AvatarStack } from '../../ui/AvatarStack';
import { useColumnWidth } from '../../ui/Column';
import { Icon } from '../../ui/Icon';
import { animationStyle } from '../../ui/motion/animationStyle';
import { alternatingLoop } from '../../ui/motion/loop';
import { MotionView } from '../../ui/motion/MotionView';
import { LazySheet } from '../../ui/overlay/LazySheet';
import { PressableScale } from '../../ui/PressableScale';
import { StatusDot } from '../../ui/StatusDot';
import { Text } from '../../ui/Text';
import { useReducedMotion } from '../../ui/useReducedMotion';
import type { FeedPeopleData } from '../feedPeople';

const loadMutualsSheet = () => import('./MutualsOnlineSheet');

const PULSE_ANIMATION = animationStyle({
  frames: { from: { transform: [{ scale: 0.6 }] }, to: { transform: [{ scale: 1 }] } },
  animationDuration: 900,
  ...alternatingLoop,
});

/** Shows the number of mutual followers who are online. A tap opens the list. */
export function MutualsOnline({ count, people }: FeedPeopleData['online']) {
  const colors = useColors();
  const reducedMotion = useReducedMotion();
  const [isOpen, setOpen] = useState(false);
  // In the side column, the text needs the whole width.
  const hasRoom = useColumnWidth() > COLUMN_WIDTH.side;
  const label = count === 1 ? 'mutual online' : 'mutuals online';
  return (
    <>
      <PressableScale
        accessibilityLabel={`${count} ${label}`}
        scaleTo={0.98}
        onPress={() => setOpen(true)}
        style={styles.row}
      >
        <View style={styles.live} aria-hidden>
          <MotionView
            style={[
              styles.halo,
              { backgroundColor: alpha(colors.success, 0.25) },
              !reducedMotion && PULSE_ANIMATION,
            ]}
          />
          <StatusDot />
        </View>
        <Text variant="row" numberOfLines={1} style={styles.words}>
          <Text variant="row" color={colors.ink(colors.success)} style={styles.count}>
            {shortCount(count)}
          </Text>
          {`  ${label}`}
        </Text>
        <AvatarStack people={people.map(profilePictureOf)} max={3} background={colors.surface} />
        {hasRoom && count > people.length && (
          <View style={[styles.more, { backgroundColor: colors.fillStrong }]}>
            <Text variant="small" color="text">
              +{shortCount(count - people.length)}
            </Text>
          </View>
        )}
        <Icon name="chevron-right" size={17} color="muted" />
      </PressableScale>
      {isOpen && <LazySheet load={loadMutualsSheet} props={{ onClose: () => setOpen(false) }} />}
    </>
  );
}

const profilePictureOf = ({ id, username, avatar_url }: FeedPeopleData['online']['people'][number]) => ({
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
