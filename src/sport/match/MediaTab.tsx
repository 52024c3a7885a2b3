/*
 * Shows the event's match pictures with caption, author and a like button. The read step fetches
 * the pictures and then which of them the user likes, and hands both to useToggles together with
 * the like counts. From there the hook supplies the state of each heart, the number beside it and
 * the toggle that writes through SportMediaManager.like. Without a signed-in user the pictures are
 * still listed, but a press on the heart does nothing.
 */
import { StyleSheet, View } from 'react-native';
import { thumb } from '../../core/text/thumb';
import { useToggles } from '../../data/kit/useToggles';
import { SportMediaManager } from '../../data/sport/sportData';
import { useAuth } from '../../shell/session/useAuth';
import { RADIUS, SPACING, useColors } from '../../theme';
import { EmptyListMessage } from '../../ui/form/EmptyListMessage';
import { Icon } from '../../ui/Icon';
import { ListStates } from '../../ui/ListStates';
import { SmartImage } from '../../ui/media/SmartImage';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import type { MatchDayTabProps } from './useMatchDay';

/**
 * Upper limit passed to the list call; this tab has no control for loading more.
 */
const MAX_PICTURES = 40;
const LIKED_COLOR = '#f43f5e';

/** Pictures of the matches, newest first. The team can like them. */
export function MediaTab({ day: { event } }: MatchDayTabProps) {
  const colors = useColors();
  // Null stands for no signed-in user. It is passed on to the read of the likes, and the press
  // handler checks it before toggling.
  const userId = useAuth().user?.id ?? null;
  // The subject holds both event and user because the likes belong to one user; with the event
  // alone, a change of account would leave the subject unchanged.
  const { state, value, reload, isOn, count, toggle } = useToggles({
    subject: `${event.id} ${userId}`,
    // The two requests can't run side by side, since the second needs the picture ids from the
    // first. It is skipped when the first gives no list.
    async read() {
      const pictures = await SportMediaManager.list(event.id, null, MAX_PICTURES);
      const mine =
        pictures &&
        (await SportMediaManager.readLiked(
          pictures.map(({ id }) => id),
          userId,
        ));
      // Pictures without their likes would show hearts in the wrong state, so a missing half makes
      // the whole read undefined. An empty array is truthy and doesn't count as missing, which
      // lets an event without pictures reach the empty message.
      if (!pictures || !mine) return undefined;
      // The counts are keyed by picture id: pictures a with 3 likes and b with 0 become { a: 3, b:
      // 0 }.
      return {
        pictures,
        mine,
        counts: Object.fromEntries(pictures.map((picture) => [picture.id, picture.likes_count])),
      };
    },
    write: SportMediaManager.like,
  });
  return (
    <ListStates
      state={state}
      label="Match photos"
      onRetry={reload}
      empty={<EmptyListMessage emoji="🖼️" message="No match photos yet" />}
    >
      {!!value?.pictures.length && (
        <View role="list" aria-label="Match photos" style={styles.list}>
          {value.pictures.map(({ id, media_url, minute, caption, profiles }) => (
            <View key={id} role="listitem" style={[styles.card, { backgroundColor: colors.fill }]}>
              <SmartImage
                source={thumb.feed(media_url)}
                accessibilityLabel={caption || 'Match photo'}
                style={styles.picture}
              />
              <View style={styles.foot}>
                <View style={styles.words}>
                  {!!(caption || minute) && (
                    <Text variant="cardBody" numberOfLines={2}>
                      {[minute && `${minute}'`, caption].filter(Boolean).join(' ')}
                    </Text>
                  )}
                  <Text variant="small">{`@${profiles?.username ?? 'unknown'}`}</Text>
                </View>
                <PressableScale
                  accessibilityLabel={isOn(id) ? 'Unlike' : 'Like'}
                  onPress={() => userId && void toggle(id)}
                  style={styles.like}
                >
                  <Icon
                    material
                    name={isOn(id) ? 'heart' : 'heart-outline'}
                    size={20}
                    color={isOn(id) ? LIKED_COLOR : 'muted'}
                  />
                  <Text variant="label">{count(id)}</Text>
                </PressableScale>
              </View>
            </View>
          ))}
        </View>
      )}
    </ListStates>
  );
}

/**
 * The foot has padding on the left only, so the touch area of the like button reaches the right
 * edge of the card.
 */
const styles = StyleSheet.create({
  list: { gap: SPACING.md, paddingTop: SPACING.sm },
  card: { borderRadius: RADIUS.glass, overflow: 'hidden' },
  picture: { width: '100%', aspectRatio: 4 / 3 },
  foot: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm, paddingLeft: SPACING.md },
  words: { flex: 1, minWidth: 0, paddingVertical: SPACING.sm },
  like: {
    minWidth: 60,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
  },
});
