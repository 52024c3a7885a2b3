import type { ImageProps } from 'expo-image';
import type { CSSProperties } from 'react';
import { StyleSheet, View } from 'react-native';
import { isStaticShellVisible } from '../../core/staticShell';

const FILL_STYLE: CSSProperties = { position: 'absolute', inset: 0, width: '100%', height: '100%' };

const urlOf = (source: ImageProps['source']) =>
  typeof source === 'string' ? source : ((source as { uri?: string } | null)?.uri ?? '');

/** Fades in once it is there, without a redraw. What the browser has already, or the page itself has shown, just stands. */
function fadeInOnLoad(image: HTMLImageElement | null) {
  if (!image || isStaticShellVisible() || (image.complete && image.naturalWidth > 0)) return;
  image.style.opacity = '0';
  image.addEventListener('load', () => image.style.removeProperty('opacity'), { once: true });
}

/** A picture; the browser keeps it once it was loaded. */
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
          // Its edges would be lighter than the rest.
          ...(blurRadius && { filter: `blur(${blurRadius}px)`, transform: 'scale(1.2)' }),
          transition: `opacity ${typeof transition === 'number' ? transition : 0}ms`,
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { overflow: 'hidden' } });
