import { type ReactNode, useState } from 'react';
import { type DimensionValue, Pressable, StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { Lazy } from '../../ui/lazyComponent';
import { SmartImage } from '../../ui/media/SmartImage';
import type { MediaViewerItem, MediaViewerProps } from './MediaViewer';
import { useIsOnScreen } from './useIsOnScreen';

const BLUR_RADIUS = 20;

const player = () => import('../../ui/media/AutoPlayVideo');

interface MediaItemProps
  extends Pick<MediaViewerProps, 'resizeMode' | 'contentPosition' | 'press' | 'isPoster'> {
  item: MediaViewerItem;
  isActive: boolean;
  /** True for the current page and its neighbours. Other pages load nothing. */
  isNear: boolean;
  isFaded: boolean;
  /**
   * Expected aspect ratio of a cropped page. If set, portrait pictures and posters are shown whole on a
   * blurred copy instead.
   */
  wholeFrom?: number;
  /** Space covered by other content at the top and bottom. Pictures shown whole stay clear of it. */
  inset?: MediaViewerProps['bleeds'];
  width: DimensionValue;
  height: DimensionValue;
  /** Shown if the picture fails to load. */
  cover?: ReactNode;
  /** Called with the picture's natural width divided by its height. */
  onNaturalSize?: (ratio: number) => void;
}

/** Shows one page of the media viewer. */
export function MediaItem({ item, isNear, width, height, press, ...rest }: MediaItemProps) {
  const size = { width, height };
  if (!isNear) return <View style={size} />;
  if (item.type === 'video' && item.url)
    return (
      // Not accessible itself, because the mute button inside is.
      <Pressable {...press} accessible={false} accessibilityRole={undefined} tabIndex={-1} style={size}>
        <ViewerVideo url={item.url} isActive={rest.isActive} />
      </Pressable>
    );
  const picture = <ViewerPicture item={item} {...rest} />;
  if (!press) return <View style={size}>{picture}</View>;
  return (
    <Pressable {...press} aria-hidden={!rest.isActive} tabIndex={rest.isActive ? 0 : -1} style={size}>
      {picture}
    </Pressable>
  );
}

function ViewerPicture({
  item,
  resizeMode,
  contentPosition,
  isFaded,
  isPoster,
  wholeFrom,
  inset,
  cover,
  onNaturalSize,
}: Pick<
  MediaItemProps,
  | 'item'
  | 'resizeMode'
  | 'contentPosition'
  | 'isFaded'
  | 'isPoster'
  | 'wholeFrom'
  | 'inset'
  | 'cover'
  | 'onNaturalSize'
>) {
  const [hasFailed, setFailed] = useState(false);
  const [isLoaded, setLoaded] = useState(false);
  const [isPortrait, setPortrait] = useState((wholeFrom ?? 1) < 1);
  const isWhole = wholeFrom !== undefined && (isPoster || isPortrait);
  const source = item.source ?? item.url;
  const { surface } = useColors();
  return (
    <>
      {isWhole && (
        <>
          <SmartImage source={source} blurRadius={BLUR_RADIUS} style={StyleSheet.absoluteFill} />
          {isLoaded && <View style={[StyleSheet.absoluteFill, styles.darker]} />}
        </>
      )}
      <SmartImage
        source={source}
        resizeMode={isWhole ? 'contain' : resizeMode}
        contentPosition={contentPosition}
        // Transparent pictures need a background: the viewer behind them is black in every theme.
        fallbackColor={surface}
        onError={() => setFailed(true)}
        onLoad={({ source: { width, height } }) => {
          setFailed(false);
          setLoaded(true);
          if (!(width > 0 && height > 0)) return;
          setPortrait(width < height);
          onNaturalSize?.(width / height);
        }}
        style={[StyleSheet.absoluteFill, isWhole && inset, isFaded && styles.faded]}
      />
      {hasFailed && cover}
    </>
  );
}

function ViewerVideo({ url, isActive }: { url: string; isActive: boolean }) {
  const { ref, isOnScreen } = useIsOnScreen();
  return (
    <View ref={ref} collapsable={false} style={StyleSheet.absoluteFill}>
      <Lazy
        load={player}
        props={{ source: url, isVisible: isActive && isOnScreen, style: StyleSheet.absoluteFill }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  faded: { opacity: 0.55 },
  darker: { backgroundColor: 'rgba(0,0,0,0.38)' },
});
