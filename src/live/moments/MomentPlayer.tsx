import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { refetchEventListeners } from '../../data/events/eventBroadcasts';
import { readEventTonight } from '../../data/events/feeds/eventTonight';
import { type Moment, Moments } from '../../data/events/night/moments';
import { openContentMenu } from '../../eventkit/contentMenu';
import { useEventBroadcasts } from '../../eventkit/useEventBroadcasts';
import { openProfile, type ScreenProps, screenStack } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { TimedStory } from '../../ui/story/TimedStory';
import { Text } from '../../ui/Text';
import { MomentReactions } from './MomentReactions';
import { authorNameOf, timeLeftText } from './momentText';

const MOMENT_DURATION_MS = 6000;
/** Maximum number of moments per request. */
const MAX_MOMENTS = 30;

const isTopScreen = () => screenStack.get().at(-1)?.name === 'moments';

/** Plays moments one after the other, newest first. */
export function MomentPlayer({ event, moments: initialMoments, startWith, onClose }: ScreenProps<'moments'>) {
  const userId = useAuth().user?.id ?? null;
  const isTopmost = useSyncExternalStore(screenStack.watch, isTopScreen, isTopScreen);
  const [{ moments, index }, setShown] = useState(() => ({
    moments: initialMoments,
    index: Math.max(
      0,
      initialMoments.findIndex(({ id }) => id === startWith),
    ),
  }));
  const [isMenuOpen, setMenuOpen] = useState(false);
  const moment = moments[index];
  useReportViews(moment, userId);

  const setIndex = (to: number) => setShown((now) => ({ ...now, index: to }));
  const filterMoments = (shouldKeep: (moment: Moment) => boolean) =>
    setShown((now) => ({
      moments: now.moments.filter(shouldKeep),
      index: now.moments.slice(0, now.index).filter(shouldKeep).length,
    }));
  // Remove deleted moments immediately, even while they are being viewed.
  useEventBroadcasts(event.id, 'moments', async () => {
    const storedMoments = await readEventTonight(event.id, userId, 'moments');
    if (!storedMoments) return;
    const ids = new Set(storedMoments.map(({ id }) => id));
    const oldest = storedMoments.length < MAX_MOMENTS ? '' : storedMoments[MAX_MOMENTS - 1].expires_at;
    // Keep older moments: they exist, but are beyond the limit of the request.
    filterMoments(({ id, expires_at }) => ids.has(id) || expires_at < oldest);
  });
  const isOver = !moment;
  const closePlayer = useEffectEvent(onClose);
  useEffect(() => {
    if (isOver) closePlayer();
  }, [isOver]);

  const next = () => (index + 1 < moments.length ? setIndex(index + 1) : onClose());
  const previous = () => (index > 0 ? setIndex(index - 1) : onClose());
  const openMenu = async ({ id, profiles }: Moment) => {
    setMenuOpen(true);
    const onRemoved = () => {
      refetchEventListeners(event.id, 'moments');
      filterMoments((shownMoment) => shownMoment.id !== id);
    };
    await openContentMenu({ kind: 'moment', id, event, userId, isMine: !!profiles?.is_mine, onRemoved });
    setMenuOpen(false);
  };

  if (!moment) return null;
  const name = authorNameOf(moment);
  return (
    <TimedStory
      label={`Moments of ${event.title}`}
      itemName="moment"
      story={moment}
      index={index}
      count={moments.length}
      announcement={`Moment ${index + 1} of ${moments.length} by ${name}`}
      photoDurationMs={MOMENT_DURATION_MS}
      limitsVideos
      canRun={isTopmost && !isMenuOpen}
      onNext={next}
      onPrevious={previous}
      onClose={onClose}
      captionBottom={40}
      header={<MomentHeader moment={moment} onMenu={() => void openMenu(moment)} onClose={onClose} />}
    >
      {moment.profiles?.is_mine ? (
        <View style={styles.views}>
          <Icon name="eye" size={18} color="#ffffff" />
          <Text variant="row" color="#ffffff">
            {moment.view_count} views
          </Text>
          {!!moment.reactions && (
            <Text variant="row" color="#ffffff" accessibilityLabel={`Reactions: ${moment.reactions}`}>
              {moment.reactions}
            </Text>
          )}
        </View>
      ) : (
        <MomentReactions key={moment.id} momentId={moment.id} />
      )}
    </TimedStory>
  );
}

/** Reports the viewed moments of other people in one request when the player closes. */
function useReportViews(moment: Moment | undefined, userId: string | null) {
  const viewedIds = useRef<string[]>([]);
  const recordView = useEffectEvent(() => {
    if (moment && userId && !moment.profiles?.is_mine) viewedIds.current.push(moment.id);
  });
  useEffect(() => recordView(), [moment?.id]);
  useEffect(
    () => () => {
      if (viewedIds.current.length) void Moments.see(viewedIds.current.splice(0));
    },
    [],
  );
}

interface MomentHeaderProps {
  moment: Moment;
  onMenu: () => void;
  onClose: () => void;
}

function MomentHeader({ moment, onMenu, onClose }: MomentHeaderProps) {
  const { profiles, expires_at } = moment;
  const name = authorNameOf(moment);
  const left = useNow((now) => timeLeftText(expires_at, now));
  const isNamed = profiles?.identity_mode === 'public';
  return (
    <View style={styles.header}>
      <PressableScale
        accessibilityLabel={`Open profile of ${name}`}
        disabled={!isNamed}
        onPress={() => profiles && openProfile(profiles.id, profiles)}
        style={styles.person}
      >
        <Avatar name={name} url={profiles?.avatar_url} size={40} style={styles.face} />
        <View style={styles.names}>
          <Text variant="row" color="#ffffff" numberOfLines={1}>
            @{name}
          </Text>
          <Text variant="caption" color="#ffffff">
            {left}
          </Text>
        </View>
      </PressableScale>
      <IconButton kind="plain" color="#ffffff" icon="more-horizontal" label="More" onPress={onMenu} />
      <IconButton kind="plain" color="#ffffff" icon="x" iconSize={24} label="Close" onPress={onClose} />
    </View>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  person: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  face: { width: 44, height: 44, borderRadius: 22, borderWidth: 2, borderColor: '#ffffff' },
  names: { flexShrink: 1, minWidth: 0 },
  views: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    pointerEvents: 'none',
  },
});
