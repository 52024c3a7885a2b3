import { StyleSheet, View } from 'react-native';
import { pluralize } from '../../core/text/numbers';
import { shortCount } from '../../core/text/shortCount';
import type { ReelsPlayerState } from '../../data/reels/reelsPreferences';
import type { Reel } from '../../data/reels/reelsRepository';
import { ROW_GAP, SPACING, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { PicturePill } from '../../ui/PicturePill';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { ReelCaption } from './ReelCaption';
import type { ReelActionHandlers } from './reelActionHandlers';

const PICTURE_SIZE = 40;
export const AVATAR_COLORS = ['#0891b2', '#7c3aed', '#059669', '#d97706', '#db2777'];

interface ReelTextProps {
  reel: Reel;
  userId: string | null;
  captionScale: ReelsPlayerState['captionScale'];
  actions: ReelActionHandlers;
}

/** Author, caption and event of a reel. */
export function ReelText({ reel, userId, captionScale, actions }: ReelTextProps) {
  const colors = useColors();
  const { profiles: author, event_title, sound_name, view_count } = reel;
  const name = author?.username || 'Raroz';
  const isKnown = author?.identity_mode === 'public';
  const mayFollow = !!userId && isKnown && !author.is_mine;
  const ink = colors.scrimInk(colors.primary);
  return (
    <View style={styles.text}>
      <View style={styles.row}>
        <PressableScale
          accessibilityLabel={isKnown ? `Open profile of ${name}` : name}
          disabled={!isKnown}
          onPress={() => actions.openProfile(reel)}
          style={[styles.row, styles.author]}
        >
          <Avatar
            name={author?.username}
            url={author?.avatar_url}
            size={PICTURE_SIZE}
            palette={AVATAR_COLORS}
            style={styles.face}
          />
          <Text variant="row" color="#ffffff" numberOfLines={1} style={[styles.shrink, styles.name]}>
            @{name}
          </Text>
          {author?.is_verified && <Icon material name="check-decagram" size={18} color={ink} />}
        </PressableScale>
        {mayFollow && (
          <PicturePill
            small
            label={reel._following ? 'Following' : 'Follow'}
            accessibilityLabel={reel._following ? `Following, unfollow ${name}` : `Follow ${name}`}
            onPress={() => actions.follow(reel)}
          />
        )}
      </View>
      {!!reel.caption && (
        <ReelCaption text={reel.caption} scale={captionScale} onHashtag={actions.showHashtag} />
      )}
      <View style={styles.row}>
        {!!event_title && (
          <PicturePill
            small
            hasChevron
            icon="calendar"
            iconColor={ink}
            label={event_title}
            accessibilityLabel={`Open event: ${event_title}`}
            onPress={() => actions.openEvent(reel)}
            style={styles.shrink}
          />
        )}
        <PressableScale
          accessibilityLabel={author?.is_mine ? 'Manage' : 'More'}
          hitSlop={4}
          onPress={() => actions.openMenu(reel)}
          style={styles.more}
        >
          <Icon name="more-horizontal" size={18} color="#ffffff" />
        </PressableScale>
      </View>
      <View style={styles.row}>
        <Icon name="music" size={13} color="#ffffff" />
        <Text variant="small" color="#ffffff" numberOfLines={1} style={styles.shrink}>
          {sound_name || `original sound · @${name}`}
        </Text>
        {view_count > 0 && (
          <View
            accessible
            role="img"
            aria-label={pluralize(view_count, 'view')}
            style={[styles.row, styles.views]}
          >
            <Icon name="eye" size={13} color="#ffffff" />
            <Text variant="small" color="#ffffff">
              {shortCount(view_count)}
            </Text>
          </View>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  text: { gap: ROW_GAP, pointerEvents: 'box-none' },
  row: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, pointerEvents: 'box-none' },
  author: { flexShrink: 1, minHeight: 44 },
  face: {
    width: PICTURE_SIZE + 4,
    height: PICTURE_SIZE + 4,
    borderRadius: PICTURE_SIZE / 2 + 2,
    borderWidth: 2,
    borderColor: '#ffffff',
  },
  shrink: { flexShrink: 1, minWidth: 0 },
  name: { fontWeight: '800' },
  more: {
    width: 48,
    height: 36,
    borderRadius: 18,
    borderWidth: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderColor: 'rgba(255,255,255,0.16)',
    backgroundColor: 'rgba(0,0,0,0.5)',
  },
  views: { gap: SPACING.xs, marginLeft: SPACING.xs },
});
