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

/** One page: anything but a "video" is a picture. */
export interface MediaViewerItem {
  url?: string | null;
  type?: string;
  /** Shown in place of the address. */
  source?: SmartImageProps['source'];
}

/** The viewer's parts, for a parent that arranges them. */
export interface MediaViewerElements {
  /** Fills its box. */
  pages: ReactNode;
  /** Width over height of the first picture, once it is known. */
  ratio: number;
  counter: ReactNode;
  /** Heart and download of the picture in view. */
  controls: ReactNode;
}

export interface MediaViewerProps {
  media?: MediaViewerItem[] | null;
  /** Until it has been laid out; the window's width when left out. */
  containerWidth?: number;
  /** Width over height. */
  aspectRatio?: number;
  initialIndex?: number;
  resizeMode?: SmartImageProps['resizeMode'];
  /** Takes the first picture's own shape. */
  fitToImage?: boolean;
  /** A picture that is taller stands whole on its own blurred ground. */
  maxHeight?: number;
  /** Takes the room of its parent, whatever the shape; its height until it has been laid out. */
  fills?: boolean | number;
  /** Says what it is about, down to its last line: shown whole, with nothing over its foot. */
  isPoster?: boolean;
  /** Lies at the screen's edges, without round corners: how far what is written on it keeps from them. */
  bleeds?: { top: number; bottom: number };
  /** Which part of a picture stays when it is cut. */
  contentPosition?: SmartImageProps['contentPosition'];
  /** What stands there without any picture. */
  cover?: ReactNode;
  /** For what is over. */
  isFaded?: boolean;
  eventId?: string | null;
  /** A guest wants to like something; for where they come back to after signing in. */
  onAuthRequired?: () => void;
  /** What happens when a page is touched. */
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
  /** A picture was touched. */
  onOpen?: (item: MediaViewerItem) => void;
  /** Only the pictures, with nothing written on them. */
  isBare?: boolean;
  /** What lies on the pictures in the top right corner, after the counter; it may know which one is shown. */
  topEnd?: ReactNode | ((shown: number) => ReactNode);
  bottomStart?: ReactNode;
  /** Arranges the parts itself: nothing but the dots lies on the pictures. */
  arrange?: (parts: MediaViewerElements) => ReactNode;
  /** The arranged buttons stand beside the pictures, on the page or card. */
  hasControlsBeside?: boolean;
}

const DEFAULT_ASPECT_RATIO = 16 / 9;
/** With more pages the counter tells enough. */
const MAX_DOTS = 15;

/** Shapes of pictures that were loaded before: drawn again, they have their height from the start. */
const loadedAspectRatios = new Map<string, number>();

/** The pictures and videos of one event, side by side. */
export function MediaViewer({
  media,
  containerWidth,
  aspectRatio = DEFAULT_ASPECT_RATIO,
  initialIndex = 0,
  resizeMode = 'cover',
  fitToImage = false,
  maxHeight,
  fills = false,
  isPoster = false,
  bleeds,
  contentPosition,
  cover,
  isFaded = false,
  eventId,
  onAuthRequired = openSignIn,
  press,
  onOpen,
  isBare = false,
  topEnd,
  bottomStart,
  arrange,
  hasControlsBeside,
}: MediaViewerProps) {
  const colors = useColors();
  const window = useWindow();
  const userId = useAuth().user?.id ?? null;
  const items = media ?? [];
  const firstUrl = items[0]?.url ?? '';
  const [width, setWidth] = useState(containerWidth || window.width);
  const [measured, setMeasured] = useState(Number(fills));
  const [shape, setShape] = useState(loadedAspectRatios.get(firstUrl));
  const [active, setActive] = useState(Math.min(initialIndex, Math.max(0, items.length - 1)));
  const [burst, setBurst] = useState(0);
  const [isHovered, setHovered] = useState(false);
  const strip = useRef<ScrollViewInstance>(null);
  const { likes, toggle } = useLikedImages(items, userId, eventId);

  const ratio = (fitToImage && shape) || aspectRatio;
  const natural = Math.round(width / ratio);
  const height =
    fills || arrange
      ? ('100%' as const)
      : Math.min(isPoster ? natural + BUTTON_STRIP_HEIGHT : natural, maxHeight ?? natural);
  const isCut = fitToImage && (fills || height !== natural);
  const { top: bleedTop = 0, bottom: bleedBottom = 0 } = bleeds ?? {};
  const free = (fills ? measured : Number(height)) - bleedTop - bleedBottom;
  // Where a poster's buttons find room is known with its height: they don't move then.
  const buttonPosition = !isPoster ? 'row' : free > 1 ? buttonPlacement(width, free, ratio) : null;
  const currentItem = items[active];
  const sheen = `linear-gradient(160deg, ${alpha(colors.primary, 0.18)}, ${alpha(colors.primary, 0)} 70%)`;

  const turnTo = (page: number) => strip.current?.scrollTo({ x: page * width, animated: true });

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
      wholeFrom={isCut ? (index ? aspectRatio : ratio) : undefined}
      isFaded={isFaded}
      contentPosition={contentPosition}
      isPoster={isPoster}
      cover={cover && <View style={[StyleSheet.absoluteFill, styles.nothing, gradient(sheen)]}>{cover}</View>}
      inset={{ top: bleedTop, bottom: bleedBottom + (buttonPosition === 'below' ? BUTTON_STRIP_HEIGHT : 0) }}
      press={onOpen ? { ...press, onPress: () => onOpen(item) } : press}
      onNaturalSize={
        index || !fitToImage || (fills && !isPoster)
          ? undefined
          : (natural) => {
              if (firstUrl) loadedAspectRatios.set(firstUrl, natural);
              if (natural !== ratio) setShape(natural);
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
          // Arrow keys turn the pages; in a feed each card would be one more stop.
          {...(bleeds && items.length > 1 && { tabIndex: 0, role: 'group', 'aria-label': 'Pictures' })}
          showsHorizontalScrollIndicator={false}
          scrollEventThrottle={32}
          // A new width moves every page; the one in view stays.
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
      like={likes[currentItem.url]}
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
        if (fills) setMeasured(layout.height);
      }}
      onPointerEnter={() => setHovered(true)}
      onPointerLeave={() => setHovered(false)}
      style={[styles.frame, fills ? StyleSheet.absoluteFill : { height }, bleeds && styles.square]}
    >
      {content}

      <View style={[styles.over, bleeds, isBare && styles.bare]}>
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
            onPress={() => turnTo(active - 1)}
            style={[styles.turn, styles.back]}
          />
        )}
        {isHovered && active < items.length - 1 && (
          <IconButton
            kind="scrim"
            size={36}
            icon="chevron-right"
            label="Next picture"
            onPress={() => turnTo(active + 1)}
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
