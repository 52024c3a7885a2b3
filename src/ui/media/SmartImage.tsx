import type { ImageErrorEventData, ImageLoadEventData, ImageProps } from 'expo-image';
import { useEffect, useState } from 'react';
import { type ImageStyle, type StyleProp, StyleSheet, View } from 'react-native';
import { onReconnect } from '../../device/network/connection';
import { alpha, useColors } from '../../theme';
import { Icon, type LineIconName } from '../Icon';
import { Picture } from './Picture';

type ContentFit = NonNullable<ImageProps['contentFit']>;

export type SmartImageProps = {
  /** A URL, a bundled image, or an object with a `uri`. */
  source?: string | number | { uri?: string | null } | null;
  style?: StyleProp<ImageStyle>;
  resizeMode?: ContentFit | 'stretch' | 'center';
  contentFit?: ContentFit;
  /** The part that stays visible if the image is cropped. Default: the centre. */
  contentPosition?: ImageProps['contentPosition'];
  /** Blurs the image, for backgrounds. */
  blurRadius?: number;
  placeholder?: ImageProps['placeholder'];
  fallbackIcon?: LineIconName;
  fallbackColor?: string;
  onLoad?: (event: ImageLoadEventData) => void;
  onError?: (event: ImageErrorEventData) => void;
  /** Alternative text. Images without it are hidden from screen readers. */
  accessibilityLabel?: string;
};

const CONTENT_FIT_BY_RESIZE_MODE = { stretch: 'fill', center: 'none' } as const;

function imageSourceOf(source: SmartImageProps['source']) {
  if (typeof source === 'number') return { source, key: String(source) };
  const uri = typeof source === 'string' ? source : source?.uri;
  if (!uri) return null;
  return { source: typeof source === 'string' ? { uri } : (source as { uri: string }), key: uri };
}

/**
 * An image that fades in. Shows a tinted box with an icon if `source` is empty or fails to load, and retries
 * after a reconnect.
 */
export function SmartImage({
  source,
  style,
  resizeMode = 'cover',
  contentFit,
  contentPosition,
  blurRadius,
  placeholder,
  fallbackIcon = 'image',
  fallbackColor,
  onLoad,
  onError,
  accessibilityLabel,
}: SmartImageProps) {
  const colors = useColors();
  const picture = imageSourceOf(source);
  const [loadState, setLoadState] = useState({ key: picture?.key, failed: false });
  const failed = loadState.failed && loadState.key === picture?.key;
  if (loadState.key !== picture?.key) setLoadState({ key: picture?.key, failed: false });
  useEffect(() => {
    if (failed) return onReconnect(() => setLoadState((now) => ({ ...now, failed: false })));
  }, [failed]);

  if (picture && !failed) {
    const fit =
      contentFit ??
      (resizeMode in CONTENT_FIT_BY_RESIZE_MODE
        ? CONTENT_FIT_BY_RESIZE_MODE[resizeMode as keyof typeof CONTENT_FIT_BY_RESIZE_MODE]
        : (resizeMode as ContentFit));
    return (
      <Picture
        source={picture.source}
        // Show a tint until the image has loaded, if it fills its box.
        style={[fit === 'cover' && !blurRadius && { backgroundColor: colors.tint }, style]}
        contentFit={fit}
        contentPosition={contentPosition}
        blurRadius={blurRadius}
        placeholder={placeholder}
        transition={180}
        cachePolicy="disk"
        recyclingKey={picture.key}
        onLoad={onLoad}
        onError={(event) => {
          setLoadState({ key: picture.key, failed: true });
          onError?.(event);
        }}
        accessible={!!accessibilityLabel}
        accessibilityLabel={accessibilityLabel}
      />
    );
  }

  const { width } = StyleSheet.flatten(style) ?? {};
  return (
    <View
      role={accessibilityLabel ? 'img' : undefined}
      aria-label={accessibilityLabel}
      style={[style, styles.fallback, { backgroundColor: fallbackColor ?? colors.fill }]}
    >
      <Icon
        name={fallbackIcon}
        size={Math.min(typeof width === 'number' && width ? width / 3 : 20, 28)}
        color={alpha(colors.text, 0.2)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  fallback: { overflow: 'hidden', alignItems: 'center', justifyContent: 'center' },
});
