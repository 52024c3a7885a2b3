import { StyleSheet, View } from 'react-native';
import { counted } from '../../core/text/grouped';
import { shortCount } from '../../core/text/shortCount';
import type { ReelsPlayerState } from '../../data/reels/reelsPreferences';
import type { Reel } from '../../data/reels/reelsRepository';
import { ROW_GAP, SPACING, useRoles } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { PicturePill } from '../../ui/PicturePill';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { Caption } from './Caption';
import type { ReelDeeds } from './deeds';

const FACE = 40;
export const FACES = ['#0891b2', '#7c3aed', '#059669', '#d97706', '#db2777'];

interface ReelTextProps {
  reel: Reel;
  userId: string | null;
  captionScale: ReelsPlayerState['captionScale'];
  deeds: ReelDeeds;
}

/** Whose reel it is, what they say of it, and where it was. */
export function ReelText({ reel, userId, captionScale, deeds }: ReelTextProps) {
  const roles = useRoles();
  const { profiles: author, event_title, sound_name, view_count } = reel;
  const name = author?.username || 'Raroz';
  const isKnown = author?.identity_mode === 'public';
  const mayFollow = !!userId && isKnown && !author.is_mine;
  const ink = roles.scrimInk(roles.primary);
  return (
    <View style={styles.text}>
      <View style={styles.row}>
        <PressableScale
          accessibilityLabel={isKnown ? `Open profile of ${name}` : name}
          disabled={!isKnown}
          onPress={() => deeds.openProfile(reel)}
          style={[styles.row, styles.author]}
        >
          <Avatar
            name={author?.username}
            url={author?.avatar_url}
            size={FACE}
            palette={FACES}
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
            onPress={() => deeds.follow(reel)}
          />
        )}
      </View>
      {!!reel.caption && <Caption text={reel.caption} scale={captionScale} onHashtag={deeds.showHashtag} />}
      <View style={styles.row}>
        {!!event_title && (
          <PicturePill
            small
            leads
            icon="calendar"
            iconColor={ink}
            label={event_title}
            accessibilityLabel={`Open event: ${event_title}`}
            onPress={() => deeds.openEvent(reel)}
            style={styles.shrink}
          />
        )}
        <PressableScale
          accessibilityLabel={author?.is_mine ? 'Manage' : 'More'}
          hitSlop={4}
          onPress={() => deeds.openMenu(reel)}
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
            aria-label={counted(view_count, 'view')}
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
    width: FACE + 4,
    height: FACE + 4,
    borderRadius: FACE / 2 + 2,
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
