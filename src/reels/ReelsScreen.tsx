import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { StatusBar, StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useSteady } from '../core/hooks/useSteady';
import { isVideoReel } from '../data/reels/look';
import { ReelsAnalytics } from '../data/reels/reelsAnalytics';
import type { Reel } from '../data/reels/reelsRepository';
import { isPage, openDoor, openDoors, openSignIn } from '../shell/doors';
import { useAuth } from '../shell/session/useAuth';
import type { TabProps } from '../shell/tabs';
import { SPACING } from '../theme';
import { IconButton } from '../ui/IconButton';
import { usePlayers } from '../ui/media/usePlayers';
import { LiquidRefresh } from '../ui/motion/LiquidRefresh';
import { LateSheet } from '../ui/overlay/LateSheet';
import { usePlayerKeys } from '../ui/playerKeys';
import { useAppInFront } from '../ui/useAppInFront';
import { useMetered } from '../ui/useMetered';
import { useWindow } from '../ui/useWindow';
import { Backdrop } from './Backdrop';
import type { CommentsProps } from './comments/Comments';
import { Deck, placesAt } from './deck/Deck';
import { FaintButtons } from './FaintButtons';
import { NoReels, ReelsUnread } from './NoReels';
import { ReelActions } from './page/ReelActions';
import { ReelItem } from './page/ReelItem';
import { ReelSkeleton } from './ReelSkeleton';
import { ReelTabSwitcher } from './ReelTabSwitcher';
import { usePreferences } from './usePreferences';
import { useReelDeeds } from './useReelDeeds';
import { useReelMenu } from './useReelMenu';
import { UNREACHABLE, useReels } from './useReels';
import { useRoom } from './useRoom';

const SEEK_SECONDS = 5;

const settings = () => import('./ReelsAdvancedSettingsSheet');
const caption = () => import('./CaptionSheet');
const comments = () => import('./comments/CommentsSheet');
const commentsBeside = () => import('./comments/CommentsPanel');

type OpenSheet = { name: 'comments' | 'settings' } | { name: 'caption'; reel: Reel } | null;

/** A page, a person or a conversation lies over the reels. Sheets about a reel leave it in sight, and it goes on. */
const isCovered = () => openDoors.get().some(({ name }) => isPage(name));

/** Short videos and photos, one after the other over the whole screen. */
export default function ReelsScreen({ onExitToDrop, tabActive, ...link }: TabProps['reels']) {
  const userId = useAuth().user?.id ?? null;
  const { wide } = useWindow();
  const insets = useSafeAreaInsets();
  const preferences = usePreferences();
  const isMetered = useMetered();
  const isAppInFront = useAppInFront();
  const covered = useSyncExternalStore(openDoors.watch, isCovered, isCovered);
  const [sheet, setSheet] = useState<OpenSheet>(null);
  const [pausedId, setPausedId] = useState<string | null>(null);
  /** So much of it is here that the next one may be fetched. */
  const [enoughId, setEnoughId] = useState<string | null>(null);
  const room = useRef<ViewInstance>(null);
  const { isStage, size, measure } = useRoom(!!sheet && !wide);
  const { pages, place, reel, tab, hashtag, showTab, showHashtag } = useReels(link);
  const places = placesAt(place.turn);
  const players = usePlayers(places);

  const isFree = tabActive && !covered && (isAppInFront || preferences.backgroundPlay);
  const isPaused = !!reel && reel.id === pausedId;
  const plays = isFree && !isPaused;
  const shownId = reel?.id;
  useEffect(() => {
    if (plays && shownId) ReelsAnalytics.queueView(shownId, userId);
  }, [plays, shownId, userId]);

  const openSettings = () => setSheet({ name: 'settings' });
  const openMenu = useReelMenu({
    pages,
    openSettings,
    editCaption: (one) => setSheet({ name: 'caption', reel: one }),
  });
  const deeds = useSteady({
    ...useReelDeeds(),
    openSettings,
    openMenu,
    openComments: () => setSheet(sheet?.name === 'comments' ? null : { name: 'comments' }),
    showHashtag,
  });
  const post = () => void (userId ? openDoor('newReel', {}) : openSignIn());
  const player = players[places.indexOf(place.turn)];
  const pause = () => {
    // A call has stopped it: phones don't go on by themselves.
    if (plays && reel && isVideoReel(reel) && player && !player.isRunning && !player.isLoading)
      return player.play();
    setPausedId(isPaused || !shownId ? null : shownId);
  };
  const seek = (by: number) => player?.seek(Math.max(0, player.position + by));
  usePlayerKeys(
    isFree && (!sheet || wide),
    {
      ArrowDown: () => place.move(1),
      ArrowUp: () => place.move(-1),
      ArrowRight: () => seek(SEEK_SECONDS),
      ArrowLeft: () => seek(-SEEK_SECONDS),
      ' ': pause,
    },
    room,
  );

  const onCount: CommentsProps['onCount'] = (reelId, next) =>
    pages.change((one) =>
      one.id === reelId ? { ...one, comment_count: Math.max(0, next(one.comment_count)) } : one,
    );
  const closeSheet = () => setSheet(null);
  const steps = (
    <>
      <IconButton
        kind="scrim"
        icon="chevron-up"
        isFaint
        label="Previous reel"
        disabled={place.index === 0}
        onPress={() => place.move(-1)}
      />
      <IconButton
        kind="scrim"
        icon="chevron-down"
        isFaint
        label="Next reel"
        disabled={place.index >= pages.rows.length - 1}
        onPress={() => place.move(1)}
      />
    </>
  );
  const top = isStage ? SPACING.sm : insets.top + SPACING.xs;

  return (
    <View style={styles.screen}>
      <StatusBar barStyle="light-content" />
      <View ref={room} onLayout={measure} style={styles.room}>
        {isStage && reel && <Backdrop reel={reel} />}
        <View style={[isStage ? styles.stage : styles.page, isStage && size]}>
          {reel ? (
            <Deck
              area={room}
              items={pages.rows}
              index={place.index}
              turn={place.turn}
              height={size.height}
              onTurn={place.move}
              onAside={(step) => (step > 0 ? deeds.openProfile(reel) : onExitToDrop())}
              onPull={pages.refresh}
              draw={(one, { frame, distance }) => (
                <ReelItem
                  key={one.id}
                  reel={one}
                  player={players[frame]}
                  {...{ size, userId, isFree, isStage, deeds }}
                  // What somebody writes about a reel is about this one.
                  preferences={{ ...preferences, autoAdvance: preferences.autoAdvance && !sheet }}
                  isActive={distance === 0}
                  isPaused={one.id === pausedId}
                  onPause={pause}
                  loads={distance === 0 || enoughId === shownId}
                  ahead={!isMetered}
                  onEnough={() => setEnoughId(one.id)}
                  onEnd={() => place.move(1)}
                />
              )}
            />
          ) : pages.state === 'error' ? (
            <ReelsUnread message={UNREACHABLE} onRetry={pages.reload} />
          ) : pages.state === 'loading' || reel || pages.hasMore ? (
            <ReelSkeleton />
          ) : (
            <NoReels hashtag={hashtag} isSaved={tab === 'saved'} onPost={post} />
          )}
          {pages.isRefreshing && (
            <View style={[styles.refresh, { top: top + 52 }]}>
              <LiquidRefresh />
            </View>
          )}
          <ReelTabSwitcher
            {...{ tab, hashtag, top }}
            onTab={showTab}
            onClearHashtag={() => showHashtag(null)}
            onBack={wide ? undefined : onExitToDrop}
            onPost={userId ? post : undefined}
          />
          {reel && preferences.cleanView && (
            <IconButton
              kind="scrim"
              icon="eye"
              label="Playback controls"
              onPress={openSettings}
              style={[styles.eye, { top: top + 50 }]}
            />
          )}
          {reel && (
            <FaintButtons top={top + 100}>
              <IconButton
                kind="scrim"
                icon={isPaused ? 'play' : 'pause'}
                isFaint
                label={isPaused ? 'Go on' : 'Pause'}
                onPress={pause}
              />
              {!isStage && steps}
            </FaintButtons>
          )}
        </View>
        {isStage && reel && (
          <View style={[styles.beside, { height: size.height }]}>
            <View style={styles.steps}>{steps}</View>
            {!preferences.cleanView && <ReelActions key={reel.id} {...{ reel, deeds }} isLow={false} />}
          </View>
        )}
      </View>
      {sheet?.name === 'comments' && reel && (
        <LateSheet
          key={String(wide)}
          load={wide ? commentsBeside : comments}
          given={{ reel, onCount, onClose: closeSheet }}
        />
      )}
      {sheet?.name === 'settings' && <LateSheet load={settings} given={{ onClose: closeSheet }} />}
      {sheet?.name === 'caption' && (
        <LateSheet
          load={caption}
          given={{
            reel: sheet.reel,
            onSaved: (id: string, text: string) => pages.change({ id, caption: text }),
            onClose: closeSheet,
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, flexDirection: 'row', backgroundColor: '#000000' },
  room: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  page: { flex: 1, alignSelf: 'stretch' },
  stage: {
    borderRadius: 22,
    borderWidth: 1,
    borderColor: 'rgba(255,255,255,0.16)',
    overflow: 'hidden',
    backgroundColor: '#000000',
  },
  refresh: { position: 'absolute', alignSelf: 'center' },
  eye: { position: 'absolute', left: 16 },
  beside: { marginLeft: 12, justifyContent: 'space-between', alignItems: 'center', paddingVertical: 4 },
  steps: { gap: SPACING.sm },
});
