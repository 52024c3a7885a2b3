import { type ReactNode, useRef, useState } from 'react';
import {
  Pressable,
  type PressableProps,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  View,
} from 'react-native';
import { openSignIn } from '../../shell/screens';
import { useAuth } from '../../shell/session/useAuth';
import { alpha, blendOver, useColors } from '../../theme';
import { gradient } from '../../ui/gradient';
import { IconButton } from '../../ui/IconButton';
import type { SmartImageProps } from '../../ui/media/SmartImage';
import { PictureLabel } from '../../ui/PictureLabel';
import { Text } from '../../ui/Text';
import { useWindow } from '../../ui/useWindow';
import { HeartBurst } from './HeartBurst';
import { MediaControls } from './MediaControls';
import { MediaItem } from './MediaItem';
import { useLikedImages } from './useLikedImages';
import { BUTTON_STRIP_HEIGHT, buttonPlacement, visiblePageIndex } from './viewerLayout';

/** One page of the media viewer. All types except `video` are pictures. */
export interface MediaViewerItem {
  url?: string | null;
  type?: string;
  /** Replaces the URL. */
  source?: SmartImageProps['source'];
}

/** Elements of the media viewer for parents with a custom layout. */
export interface MediaViewerElements {
  /** The pages, which fill their container. */
  pages: ReactNode;
  /** Width divided by height of the first picture. Updated once it has loaded. */
  ratio: number;
  counter: ReactNode;
  /** Like and download buttons of the current picture. */
  controls: ReactNode;
}

export interface MediaViewerProps {
  media?: MediaViewerItem[] | null;
  /** Width before the first layout. Defaults to the window's width. */
  containerWidth?: number;
  /** Width divided by height. */
  aspectRatio?: number;
  initialIndex?: number;
  resizeMode?: SmartImageProps['resizeMode'];
  /** Uses the aspect ratio of the first picture. */
  fitToImage?: boolean;
  /** Taller pictures are shown whole on a blurred background. */
  maxHeight?: number;
  /** Fills the parent. A number is the height before the first layout. */
  fillsParent?: boolean | number;
  /** True if the picture contains text. It is then shown whole, and nothing covers its bottom. */
  isPoster?: boolean;
  /**
   * The viewer extends to the screen edges without rounded corners. Contains the distance of its labels from
   * top and bottom.
   */
  bleeds?: { top: number; bottom: number };
  /** Part of the picture that stays visible when it is cropped. */
  contentPosition?: SmartImageProps['contentPosition'];
  /** Shown if there is no picture. */
  cover?: ReactNode;
  /** Set for past events. */
  isFaded?: boolean;
  eventId?: string | null;
  /**
   * Called when a signed-out user tries to like a picture. Can remember where to return to after the sign-in.
   */
  onAuthRequired?: () => void;
  /** Handlers and accessibility props for pressing a page. */
  press?: Pick<
    PressableProps,
    | 'accessibilityLabel'
    | 'accessibilityRole'
    | 'onPress'
    | 'onPressIn'
    | 'onPressOut'
    | 'onLongPress'
    | 'delayLongPress'
  >;
  /** Called when a picture is pressed. */
  onOpen?: (item: MediaViewerItem) => void;
  /** Hides all labels and buttons on the pictures. */
  hidesControls?: boolean;
  /** Shown in the top right corner after the counter. A function receives the current index. */
  topEnd?: ReactNode | ((pageIndex: number) => ReactNode);
  bottomStart?: ReactNode;
  /** Renders the elements in a custom layout. Only the dots stay on the pictures. */
  arrange?: (elements: MediaViewerElements) => ReactNode;
  /** True if the buttons of a custom layout are next to the pictures instead of on them. */
  hasControlsBeside?: boolean;
}

const DEFAULT_ASPECT_RATIO = 16 / 9;
/** With more pages, only the counter is shown. */
const MAX_DOTS = 15;

/** Aspect ratios of loaded pictures, so that a remounted viewer has its final height at once. */
const loadedAspectRatios = new Map<string, number>();

/** Shows the pictures and videos of an event as swipeable pages. */
export function MediaViewer({
  media,
  containerWidth,
  aspectRatio = DEFAULT_ASPECT_RATIO,
  initialIndex = 0,
  resizeMode = 'cover',
  fitToImage = false,
  maxHeight,
  fillsParent = false,
  isPoster = false,
  bleeds,
  contentPosition,
  cover,
  isFaded = false,
  eventId,
  onAuthRequired = openSignIn,
  press,
  onOpen,
  hidesControls = false,
  topEnd,
  bottomStart,
  arrange,
  hasControlsBeside,
}: MediaViewerProps) {
  const colors = useColors();
  const windowSize = useWindow();
  const userId = useAuth().user?.id ?? null;
  const items = media ?? [];
  const firstUrl = items[0]?.url ?? '';
  const [width, setWidth] = useState(containerWidth || windowSize.width);
  const [measuredHeight, setMeasuredHeight] = useState(Number(fillsParent));
  const [loadedRatio, setLoadedRatio] = useState(loadedAspectRatios.get(firstUrl));
  const [active, setActive] = useState(Math.min(initialIndex, Math.max(0, items.length - 1)));
  const [burst, setBurst] = useState(0);
  const [isHovered, setHovered] = useState(false);
  const strip = useRef<ScrollViewInstance>(null);
  const { likeOf, toggle } = useLikedImages(items, userId, eventId);

  const ratio = (fitToImage && loadedRatio) || aspectRatio;
  const uncroppedHeight = Math.round(width / ratio);
  const height =
    fillsParent || arrange
      ? ('100%' as const)
      : Math.min(
          isPoster ? uncroppedHeight + BUTTON_STRIP_HEIGHT : uncroppedHeight,
          maxHeight ?? uncroppedHeight,
        );
  const isCropped = fitToImage && (fillsParent || height !== uncroppedHeight);
  const { top: bleedTop = 0, bottom: bleedBottom = 0 } = bleeds ?? {};
  const freeHeight = (fillsParent ? measuredHeight : Number(height)) - bleedTop - bleedBottom;
  // Wait for the final height before placing a poster's buttons, so that they don't move.
  const buttonPosition = !isPoster
    ? 'row'
    : freeHeight > 1
      ? buttonPlacement(width, freeHeight, ratio)
      : null;
  const currentItem = items[active];
  const sheen = `linear-gradient(160deg, ${alpha(colors.primary, 0.18)}, ${alpha(colors.primary, 0)} 70%)`;

  const scrollToPage = (page: number) => strip.current?.scrollTo({ x: page * width, animated: true });

  const like = async () => {
    if (!userId) return void onAuthRequired();
    if (await toggle(currentItem?.url)) setBurst(Date.now());
  };

  const pages = items.map((item, index) => (
    <MediaItem
      key={`${index}:${item.url}`}
      item={item}
      isActive={index === active}
      isNear={Math.abs(index - active) < 2}
      width={arrange && items.length === 1 ? '100%' : width}
      height={height}
      resizeMode={fitToImage ? 'cover' : resizeMode}
      wholeFrom={isCropped ? (index ? aspectRatio : ratio) : undefined}
      isFaded={isFaded}
      contentPosition={contentPosition}
      isPoster={isPoster}
      cover={cover && <View style={[StyleSheet.absoluteFill, styles.nothing, gradient(sheen)]}>{cover}</View>}
      inset={{ top: bleedTop, bottom: bleedBottom + (buttonPosition === 'below' ? BUTTON_STRIP_HEIGHT : 0) }}
      press={onOpen ? { ...press, onPress: () => onOpen(item) } : press}
      onNaturalSize={
        index || !fitToImage || (fillsParent && !isPoster)
          ? undefined
          : (naturalRatio) => {
              if (firstUrl) loadedAspectRatios.set(firstUrl, naturalRatio);
              if (naturalRatio !== ratio) setLoadedRatio(naturalRatio);
            }
      }
    />
  ));

  const content = (
    <>
      {items.length === 0 && (
        <Pressable {...press} style={[styles.nothing, gradient(sheen)]}>
          {cover ?? (
            <>
              <Text style={styles.note}>🎵</Text>
              <Text variant="label" color="#ffffff">
                No photo added
              </Text>
            </>
          )}
        </Pressable>
      )}
      {items.length === 1 && pages}
      {items.length > 1 && (
        <ScrollView
          ref={strip}
          horizontal
          pagingEnabled
          keyboardShouldPersistTaps="handled"
          // Arrow keys change the page. Not in the feed, where each card would add a tab stop.
          {...(bleeds && items.length > 1 && { tabIndex: 0, role: 'group', 'aria-label': 'Pictures' })}
          showsHorizontalScrollIndicator={false}
          scrollEventThrottle={32}
          // Keep the current page when the width changes.
          onContentSizeChange={() => strip.current?.scrollTo({ x: active * width, animated: false })}
          onScroll={({ nativeEvent }) =>
            setActive((now) => visiblePageIndex(nativeEvent.contentOffset.x / width, now, items.length))
          }
          style={styles.strip}
        >
          {pages}
        </ScrollView>
      )}
    </>
  );
  const counter = items.length > 1 && (
    <PictureLabel label={`${active + 1}/${items.length}`} style={styles.counter} />
  );
  const dots = items.length > 1 && items.length <= MAX_DOTS && (
    <View style={styles.dots} aria-hidden>
      {items.map((item, index) => (
        <View key={`${index}:${item.url}`} style={[styles.dot, index === active && styles.activeDot]} />
      ))}
    </View>
  );
  const controls = !!currentItem?.url && (!!buttonPosition || !!arrange) && (
    <MediaControls
      key={currentItem.url}
      url={currentItem.url}
      isVideo={currentItem.type === 'video'}
      position={arrange ? 'line' : buttonPosition === 'column' ? 'column' : 'corner'}
      isOnSurface={hasControlsBeside}
      like={likeOf(currentItem.url)}
      onLike={() => void like()}
    />
  );
  const flight = burst > 0 && <HeartBurst key={burst} onComplete={() => setBurst(0)} />;

  if (arrange) {
    const all = (
      <View
        onLayout={({ nativeEvent: { layout } }) => layout.width && setWidth(layout.width)}
        style={[styles.pages, isPoster && { backgroundColor: blendOver(colors.tint, colors.surface) }]}
      >
        {content}
        {dots}
        {flight}
      </View>
    );
    return arrange({ pages: all, ratio, counter, controls });
  }

  return (
    <View
      onLayout={({ nativeEvent: { layout } }) => {
        if (!layout.width) return;
        if (layout.width !== width) setWidth(layout.width);
        if (fillsParent) setMeasuredHeight(layout.height);
      }}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      style={[styles.frame, fillsParent ? StyleSheet.absoluteFill : { height }, bleeds && styles.square]}
    >
      {content}

      <View style={[styles.over, bleeds, hidesControls && styles.bare]}>
        <View style={styles.top}>
          {counter}
          {typeof topEnd === 'function' ? topEnd(active) : topEnd}
        </View>
        {isHovered && active > 0 && (
          <IconButton
            kind="scrim"
            size={36}
            icon="chevron-left"
            label="Previous picture"
            onPress={() => scrollToPage(active - 1)}
            style={[styles.turn, styles.back]}
          />
        )}
        {isHovered && active < items.length - 1 && (
          <IconButton
            kind="scrim"
            size={36}
            icon="chevron-right"
            label="Next picture"
            onPress={() => scrollToPage(active + 1)}
            style={[styles.turn, styles.next]}
          />
        )}
        <View style={styles.start}>
          {currentItem?.type === 'video' && <PictureLabel label="▶ VIDEO" />}
          {bottomStart}
        </View>
        {!isPoster && dots}
        {controls}
      </View>
      {flight}
      {isFaded && <View style={[styles.edge, { borderColor: colors.line }]} />}
    </View>
  );
}

const styles = StyleSheet.create({
  frame: { borderRadius: 14, overflow: 'hidden', backgroundColor: '#000000' },
  square: { borderRadius: 0 },
  pages: { flex: 1, alignSelf: 'stretch', borderRadius: 14, overflow: 'hidden' },
  over: { position: 'absolute', top: 0, right: 0, bottom: 0, left: 0, pointerEvents: 'box-none' },
  bare: { display: 'none' },
  nothing: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    backgroundColor: '#111a1c',
  },
  note: { fontSize: 28, lineHeight: 34, opacity: 0.5 },
  strip: { flex: 1, transform: [] },
  top: {
    position: 'absolute',
    top: 8,
    right: 8,
    minHeight: 28,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    pointerEvents: 'box-none',
  },
  counter: { alignSelf: 'center' },
  turn: { position: 'absolute', top: '50%', marginTop: -18 },
  back: { left: 10 },
  next: { right: 10 },
  start: { position: 'absolute', left: 10, bottom: 10, gap: 6, pointerEvents: 'none' },
  dots: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 17,
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 4,
    pointerEvents: 'none',
  },
  dot: { width: 5, height: 5, borderRadius: 3, backgroundColor: 'rgba(255,255,255,0.5)' },
  activeDot: { width: 14, backgroundColor: '#ffffff' },
  edge: { position: 'absolute', inset: 0, borderRadius: 14, borderWidth: 1, pointerEvents: 'none' },
});
