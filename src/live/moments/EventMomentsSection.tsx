import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { storageThumb } from '../../core/text/thumb';
import { readEventTonight } from '../../data/events/feeds/eventTonight';
import type { Moment } from '../../data/events/night/moments';
import { useRead } from '../../data/kit/useRead';
import { VideoPreview } from '../../eventkit/media/VideoPreview';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openScreen } from '../../shell/screens';
import type { EventSlotProps } from '../../shell/slots';
import { FOCUS_RING_SPACE, GUTTER, ROW_GAP, useColors } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Button } from '../../ui/Button';
import { Icon } from '../../ui/Icon';
import { SmartImage } from '../../ui/media/SmartImage';
import { Section } from '../../ui/section/Section';
import { LabeledCircle } from '../../ui/story/LabeledCircle';
import { acceptsMoments } from '../sectionAvailability';
import { authorNameOf } from './momentText';

/** Today's moments of the event as circles, the viewer's own first. */
export default function EventMomentsSection({ event, userId }: Pick<EventSlotProps, 'event' | 'userId'>) {
  const {
    state,
    value: moments = [],
    reload,
  } = useRead(`${event.id} ${userId}`, () => readEventTonight(event.id, userId, 'moments'));
  useEventBroadcasts(event.id, 'moments', reload);
  const [viewedIds, setViewedIds] = useState<readonly string[]>([]);
  const add = () => void openScreen('addMoment', { event });
  const open = ({ id }: Moment) => {
    setViewedIds((all) => [...all, id]);
    openScreen('moments', { event, moments, startWith: id });
  };
  const isOpen = useNow((now) => acceptsMoments(event, now));
  const ownMoment = moments.find(({ profiles }) => profiles?.is_mine);
  // Moments stay visible until they expire, even when new ones are no longer accepted.
  if (!isOpen && !moments.length && state !== 'error') return null;
  return (
    <Section
      title="Moments"
      icon="camera"
      invitation="No moments yet — be the first!"
      isUsed={moments.length > 0}
      state={state}
      onRetry={reload}
      onFirst={add}
      end={
        isOpen && (
          <Button kind="ghost" icon="camera" label="Share Your Moment" onPress={add} style={styles.share} />
        )
      }
    >
      <ScrollView
        horizontal
        keyboardShouldPersistTaps="handled"
        role="group"
        aria-label="Moments"
        showsHorizontalScrollIndicator={false}
        style={styles.strip}
        contentContainerStyle={styles.row}
      >
        {ownMoment && (
          <LabeledCircle
            label="Your Moment"
            name="Your Moment"
            showsFullName
            color="primaryInk"
            onPress={() => open(ownMoment)}
          >
            <OwnMoment moment={ownMoment} />
          </LabeledCircle>
        )}
        {!ownMoment && isOpen && (
          <LabeledCircle label="Add Moment" name="Add Moment" showsFullName color="primaryInk" onPress={add}>
            <OwnMoment />
          </LabeledCircle>
        )}
        {moments
          .filter(({ profiles }) => !profiles?.is_mine)
          .map((moment) => (
            <MomentRing
              key={moment.id}
              moment={moment}
              isSeen={viewedIds.includes(moment.id)}
              onPress={() => open(moment)}
            />
          ))}
      </ScrollView>
    </Section>
  );
}

/** The viewer's newest moment, or a button to add one. */
function OwnMoment({ moment }: { moment?: Moment }) {
  const colors = useColors();
  return (
    <View style={[styles.own, { borderColor: colors.primary }, !moment && styles.dashed]}>
      {!moment && <Icon name="plus" size={24} color="primaryInk" />}
      {moment?.media_type === 'video' && (
        <View style={styles.video}>
          <VideoPreview url={moment.media_url} />
        </View>
      )}
      {moment?.media_type === 'image' && <MomentThumbnail moment={moment} size={52} />}
    </View>
  );
}

function MomentRing({ moment, isSeen, onPress }: { moment: Moment; isSeen: boolean; onPress: () => void }) {
  const colors = useColors();
  const name = authorNameOf(moment);
  return (
    <LabeledCircle
      label={`Moment by ${name}${isSeen ? ', seen' : ''}`}
      name={name}
      color={isSeen ? 'muted' : 'text'}
      onPress={onPress}
    >
      <View>
        <Avatar name={name} url={moment.profiles?.avatar_url} size={54} ring={isSeen ? 'seen' : true} />
        <View style={[styles.peek, { borderColor: colors.background, backgroundColor: colors.fillStrong }]}>
          <MomentThumbnail moment={moment} size={22} />
        </View>
      </View>
    </LabeledCircle>
  );
}

/** Round thumbnail; videos show an icon. */
function MomentThumbnail({ moment: { media_type, media_url }, size }: { moment: Moment; size: number }) {
  const circleStyle = { width: size, height: size, borderRadius: size / 2 };
  return media_type === 'video' ? (
    <View style={[styles.sign, circleStyle]}>
      <Icon name="play" size={size / 2} color="text" />
    </View>
  ) : (
    <SmartImage source={storageThumb(media_url, 120, 120)} style={circleStyle} />
  );
}

const styles = StyleSheet.create({
  share: { marginVertical: -4 },
  strip: { marginHorizontal: -GUTTER, marginVertical: -FOCUS_RING_SPACE },
  row: { gap: ROW_GAP, paddingHorizontal: GUTTER, paddingVertical: FOCUS_RING_SPACE },
  own: {
    width: 62,
    height: 62,
    borderRadius: 31,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  dashed: { borderStyle: 'dashed' },
  peek: {
    position: 'absolute',
    right: -2,
    bottom: -2,
    width: 26,
    height: 26,
    borderRadius: 13,
    borderWidth: 2,
    overflow: 'hidden',
  },
  video: { width: 52, height: 52, borderRadius: 26, overflow: 'hidden' },
  sign: { alignItems: 'center', justifyContent: 'center' },
});
