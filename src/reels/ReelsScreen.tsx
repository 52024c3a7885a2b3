import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { StatusBar, StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useStableHandlers } from '../core/hooks/useStableHandlers';
import { isVideoReel } from '../data/reels/reelMetadata';
import { ReelsAnalytics } from '../data/reels/reelsAnalytics';
import type { Reel } from '../data/reels/reelsRepository';
import { isPageScreen, openScreen, openSignIn, screenStack } from '../shell/screens';
import { useAuth } from '../shell/session/useAuth';
import type { TabProps } from '../shell/tabs';
import { SPACING } from '../theme';
import { IconButton } from '../ui/IconButton';
import { usePlayerPool } from '../ui/media/usePlayers';
import { LiquidRefresh } from '../ui/motion/LiquidRefresh';
import { LazySheet } from '../ui/overlay/LazySheet';
import { usePlayerKeys } from '../ui/playerKeys';
import { useIsAppActive } from '../ui/useIsAppActive';
import { useIsMetered } from '../ui/useIsMetered';
import { useWindow } from '../ui/useWindow';
import { AccessibilityButtons } from './AccessibilityButtons';
import type { ReelCommentsProps } from './comments/ReelCommentList';
import { itemIndexesAt, SwipeDeck } from './deck/SwipeDeck';
import { NoReels, ReelsError } from './NoReels';
import { ReelActions } from './page/ReelActions';
import { ReelItem } from './page/ReelItem';
import { ReelBackdrop } from './ReelBackdrop';
import { ReelSkeleton } from './ReelSkeleton';
import { ReelTabSwitcher } from './ReelTabSwitcher';
import { useReelActions } from './useReelActions';
import { useReelMenu } from './useReelMenu';
import { useReelPreferences } from './useReelPreferences';
import { useReelStage } from './useReelStage';
import { REELS_ERROR_TEXT, useReels } from './useReels';

const SEEK_SECONDS = 5;

const loadSettingsSheet = () => import('./ReelsAdvancedSettingsSheet');
const loadCaptionSheet = () => import('./CaptionSheet');
const loadCommentsSheet = () => import('./comments/CommentsSheet');
const loadCommentsPanel = () => import('./comments/CommentsPanel');

type OpenSheet = { name: 'comments' | 'settings' } | { name: 'caption'; reel: Reel } | null;

/** Returns whether a screen covers the reels. Sheets about a reel leave it visible and playing. */
const isCovered = () => screenStack.get().some(({ name }) => isPageScreen(name));

/** Full-screen feed of short videos and photos. */
export default function ReelsScreen({ onExitToDrop, tabActive, ...link }: TabProps['reels']) {
  const userId = useAuth().user?.id ?? null;
  const { isWide } = useWindow();
  const insets = useSafeAreaInsets();
  const preferences = useReelPreferences();
  const isMetered = useIsMetered();
  const isAppInFront = useIsAppActive();
  const covered = useSyncExternalStore(screenStack.watch, isCovered, isCovered);
  const [sheet, setSheet] = useState<OpenSheet>(null);
  const [pausedId, setPausedId] = useState<string | null>(null);
  /** Id of the reel that has buffered enough to fetch the next one. */
  const [bufferedId, setBufferedId] = useState<string | null>(null);
  const container = useRef<ViewInstance>(null);
  const { isStage, size, measure } = useReelStage(!!sheet && !isWide);
  const { pages, deckPosition, reel, tab, hashtag, showTab, showHashtag } = useReels(link);
  const itemIndexes = itemIndexesAt(deckPosition.position);
  const players = usePlayerPool(itemIndexes);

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
    editCaption: (listedReel) => setSheet({ name: 'caption', reel: listedReel }),
  });
  const actions = useStableHandlers({
    ...useReelActions(),
    openSettings,
    openMenu,
    openComments: () => setSheet(sheet?.name === 'comments' ? null : { name: 'comments' }),
    showHashtag,
  });
  const post = () => void (userId ? openScreen('newReel', {}) : openSignIn());
  const player = players[itemIndexes.indexOf(deckPosition.position)];
  const pause = () => {
    // iOS and Android: a video that a phone call interrupted doesn't resume by itself.
    if (plays && reel && isVideoReel(reel) && player && !player.isRunning && !player.isLoading)
      return player.play();
    setPausedId(isPaused || !shownId ? null : shownId);
  };
  const seek = (by: number) => player?.seek(Math.max(0, player.position + by));
  usePlayerKeys(
    isFree && (!sheet || isWide),
    {
      ArrowDown: () => deckPosition.move(1),
      ArrowUp: () => deckPosition.move(-1),
      ArrowRight: () => seek(SEEK_SECONDS),
      ArrowLeft: () => seek(-SEEK_SECONDS),
      ' ': pause,
    },
    container,
  );

  const onCount: ReelCommentsProps['onCount'] = (reelId, next) =>
    pages.change((listedReel) =>
      listedReel.id === reelId
        ? { ...listedReel, comment_count: Math.max(0, next(listedReel.comment_count)) }
        : listedReel,
    );
  const closeSheet = () => setSheet(null);
  const steps = (
    <>
      <IconButton
        kind="scrim"
        icon="chevron-up"
        isFaint
        label="Previous reel"
        disabled={deckPosition.index === 0}
        onPress={() => deckPosition.move(-1)}
      />
      <IconButton
        kind="scrim"
        icon="chevron-down"
        isFaint
        label="Next reel"
        disabled={deckPosition.index >= pages.rows.length - 1}
        onPress={() => deckPosition.move(1)}
      />
    </>
  );
  const top = isStage ? SPACING.sm : insets.top + SPACING.xs;

  return (
    <View style={styles.screen}>
      <StatusBar barStyle="light-content" />
      <View ref={container} onLayout={measure} style={styles.room}>
        {isStage && reel && <ReelBackdrop reel={reel} />}
        <View style={[isStage ? styles.stage : styles.page, isStage && size]}>
          {reel ? (
            <SwipeDeck
              area={container}
              items={pages.rows}
              index={deckPosition.index}
              position={deckPosition.position}
              height={size.height}
              onStep={deckPosition.move}
              onSwipeSideways={(step) => (step > 0 ? actions.openProfile(reel) : onExitToDrop())}
              onRefresh={pages.refresh}
              draw={(listedReel, { frame, distance }) => (
                <ReelItem
                  key={listedReel.id}
                  reel={listedReel}
                  player={players[frame]}
                  {...{ size, userId, isFree, isStage, actions }}
                  // Don't advance automatically while a sheet is open: the user may be writing about this
                  // reel.
                  preferences={{ ...preferences, autoAdvance: preferences.autoAdvance && !sheet }}
                  isActive={distance === 0}
                  isPaused={listedReel.id === pausedId}
                  onPause={pause}
                  loads={distance === 0 || bufferedId === shownId}
                  buffersFully={!isMetered}
                  onBuffered={() => setBufferedId(listedReel.id)}
                  onEnd={() => deckPosition.move(1)}
                />
              )}
            />
          ) : pages.state === 'error' ? (
            <ReelsError message={REELS_ERROR_TEXT} onRetry={pages.reload} />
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
            onBack={isWide ? undefined : onExitToDrop}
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
            <AccessibilityButtons top={top + 100}>
              <IconButton
                kind="scrim"
                icon={isPaused ? 'play' : 'pause'}
                isFaint
                label={isPaused ? 'Go on' : 'Pause'}
                onPress={pause}
              />
              {!isStage && steps}
            </AccessibilityButtons>
          )}
        </View>
        {isStage && reel && (
          <View style={[styles.beside, { height: size.height }]}>
            <View style={styles.steps}>{steps}</View>
            {!preferences.cleanView && <ReelActions key={reel.id} {...{ reel, actions }} isLow={false} />}
          </View>
        )}
      </View>
      {sheet?.name === 'comments' && reel && (
        <LazySheet
          key={String(isWide)}
          load={isWide ? loadCommentsPanel : loadCommentsSheet}
          props={{ reel, onCount, onClose: closeSheet }}
        />
      )}
      {sheet?.name === 'settings' && <LazySheet load={loadSettingsSheet} props={{ onClose: closeSheet }} />}
      {sheet?.name === 'caption' && (
        <LazySheet
          load={loadCaptionSheet}
          props={{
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
