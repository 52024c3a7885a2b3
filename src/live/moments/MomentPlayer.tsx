import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { useNow } from '../../core/hooks/useMinute';
import { renewEventNews } from '../../data/events/eventNews';
import { readTonight } from '../../data/events/feeds/tonight';
import { type Moment, Moments } from '../../data/events/night/moments';
import { useEventNews } from '../../eventkit/useEventNews';
import { openWrittenMenu } from '../../eventkit/writtenMenu';
import { type DoorProps, openDoors, openProfile } from '../../shell/doors';
import { useAuth } from '../../shell/session/useAuth';
import { SPACING } from '../../theme';
import { Avatar } from '../../ui/Avatar';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { StoryFrame } from '../../ui/story/StoryFrame';
import { Text } from '../../ui/Text';
import { MomentReactions } from './MomentReactions';
import { nameOf, timeLeft } from './momentText';

const LASTS_MS = 6000;
/** As many as are read. */
const NEWEST = 30;

const isNewest = () => openDoors.get().at(-1)?.name === 'moments';

/** One moment at a time, from the newest on. */
export function MomentPlayer({ event, moments: given, startWith, onClose }: DoorProps<'moments'>) {
  const userId = useAuth().user?.id ?? null;
  const isOnTop = useSyncExternalStore(openDoors.watch, isNewest, isNewest);
  const [{ moments, index }, setShown] = useState(() => ({
    moments: given,
    index: Math.max(
      0,
      given.findIndex(({ id }) => id === startWith),
    ),
  }));
  const [isAsking, setAsking] = useState(false);
  const moment = moments[index];
  useSeen(moment, userId);

  const setIndex = (to: number) => setShown((now) => ({ ...now, index: to }));
  const keep = (stands: (moment: Moment) => boolean) =>
    setShown((now) => ({
      moments: now.moments.filter(stands),
      index: now.moments.slice(0, now.index).filter(stands).length,
    }));
  // Whoever takes theirs back means it: it goes from under others' eyes too.
  useEventNews(event.id, 'moments', async () => {
    const stored = await readTonight(event.id, userId, 'moments');
    if (!stored) return;
    const ids = new Set(stored.map(({ id }) => id));
    const oldest = stored.length < NEWEST ? '' : stored[NEWEST - 1].expires_at;
    // Older ones are still there, and no longer among the newest.
    keep(({ id, expires_at }) => ids.has(id) || expires_at < oldest);
  });
  const isOver = !moment;
  const leave = useEffectEvent(onClose);
  useEffect(() => {
    if (isOver) leave();
  }, [isOver]);

  const next = () => (index + 1 < moments.length ? setIndex(index + 1) : onClose());
  const previous = () => (index > 0 ? setIndex(index - 1) : onClose());
  const askAbout = async ({ id, profiles }: Moment) => {
    setAsking(true);
    const onGone = () => {
      renewEventNews(event.id, 'moments');
      keep((one) => one.id !== id);
    };
    await openWrittenMenu({ kind: 'moment', id, event, userId, isMine: !!profiles?.is_mine, onGone });
    setAsking(false);
  };

  if (!moment) return null;
  const name = nameOf(moment);
  return (
    <StoryFrame
      label={`Moments of ${event.title}`}
      what="moment"
      story={moment}
      index={index}
      count={moments.length}
      spoken={`Moment ${index + 1} of ${moments.length} by ${name}`}
      lastsMs={LASTS_MS}
      cutsVideos
      runs={isOnTop && !isAsking}
      onNext={next}
      onPrevious={previous}
      onClose={onClose}
      footFrom={40}
      header={<Header moment={moment} onMenu={() => void askAbout(moment)} onClose={onClose} />}
    >
      {moment.profiles?.is_mine ? (
        <View style={styles.views}>
          <Icon name="eye" size={18} color="#ffffff" />
          <Text variant="row" color="#ffffff">
            {moment.view_count} views
          </Text>
        </View>
      ) : (
        <MomentReactions key={moment.id} momentId={moment.id} />
      )}
    </StoryFrame>
  );
}

/** Others' moments that came up, told in one go at the end. */
function useSeen(moment: Moment | undefined, userId: string | null) {
  const seen = useRef<string[]>([]);
  const look = useEffectEvent(() => {
    if (moment && userId && !moment.profiles?.is_mine) seen.current.push(moment.id);
  });
  useEffect(() => look(), [moment?.id]);
  useEffect(
    () => () => {
      if (seen.current.length) void Moments.see(seen.current.splice(0));
    },
    [],
  );
}

interface HeaderProps {
  moment: Moment;
  onMenu: () => void;
  onClose: () => void;
}

function Header({ moment, onMenu, onClose }: HeaderProps) {
  const { profiles, expires_at } = moment;
  const name = nameOf(moment);
  const left = useNow((now) => timeLeft(expires_at, now));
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
