import type { ImageProps } from 'expo-image';
import type { CSSProperties } from 'react';
import { StyleSheet, View } from 'react-native';
import { isStaticShellVisible } from '../../core/staticShell';
import { isScrolling } from '../../core/whenIdle';

const FILL_STYLE: CSSProperties = { position: 'absolute', inset: 0, width: '100%', height: '100%' };

const urlOf = (source: ImageProps['source']) =>
  typeof source === 'string' ? source : ((source as { uri?: string } | null)?.uri ?? '');

/**
 * Fades the image in after loading, without a re-render. Skipped for cached images, while the static start page
 * is visible, and while a long list scrolls: each fade would be a compositing layer of its own.
 */
function fadeInOnLoad(image: HTMLImageElement | null) {
  if (!image || isStaticShellVisible() || isScrolling() || (image.complete && image.naturalWidth > 0)) return;
  image.style.opacity = '0';
  image.addEventListener('load', () => image.style.removeProperty('opacity'), { once: true });
}

/** An image; the browser caches it. */
export function Picture({
  source,
  style,
  contentFit = 'cover',
  contentPosition,
  blurRadius,
  transition,
  recyclingKey,
  onLoad,
  onError,
  accessibilityLabel,
}: ImageProps) {
  const url = urlOf(source);
  return (
    <View style={[style, styles.box]}>
      <img
        key={recyclingKey ?? url}
        src={url}
        alt={accessibilityLabel ?? ''}
        draggable={false}
        decoding="async"
        ref={fadeInOnLoad}
        onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
          onLoad?.({ cacheType: 'none', source: { url, width, height, mediaType: null } })
        }
        onError={() => onError?.({ error: `${url} could not be loaded` })}
        style={{
          ...FILL_STYLE,
          objectFit: contentFit,
          objectPosition: typeof contentPosition === 'string' ? contentPosition : undefined,
          // The blur makes the edges transparent, so enlarge the image beyond its box.
          ...(blurRadius && { filter: `blur(${blurRadius}px)`, transform: 'scale(1.2)' }),
          transition: `opacity ${typeof transition === 'number' ? transition : 0}ms`,
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { overflow: 'hidden' } });
