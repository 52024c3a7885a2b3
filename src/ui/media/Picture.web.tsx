import type { ImageProps } from 'expo-image';
import { type CSSProperties, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isOpening } from '../../core/takeOver';

const FILL: CSSProperties = { position: 'absolute', inset: 0, width: '100%', height: '100%' };

const addressOf = (source: ImageProps['source']) =>
  typeof source === 'string' ? source : ((source as { uri?: string } | null)?.uri ?? '');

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
  const url = addressOf(source);
  // What the page itself has shown already needs no fade.
  const [shown, setShown] = useState(() => (isOpening() ? url : ''));
  return (
    <View style={[style, styles.box]}>
      <img
        key={recyclingKey ?? url}
        src={url}
        alt={accessibilityLabel ?? ''}
        draggable={false}
        decoding="async"
        // One that the browser has already is there at once, without a fade.
        ref={(image) => {
          if (image?.complete && image.naturalWidth > 0) image.style.transition = 'none';
        }}
        onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) => {
          setShown(url);
          onLoad?.({ cacheType: 'none', source: { url, width, height, mediaType: null } });
        }}
        onError={() => onError?.({ error: `${url} could not be loaded` })}
        style={{
          ...FILL,
          objectFit: contentFit,
          objectPosition: typeof contentPosition === 'string' ? contentPosition : undefined,
          opacity: shown === url ? 1 : 0,
          // Its edges would be lighter than the rest.
          ...(blurRadius && { filter: `blur(${blurRadius}px)`, transform: 'scale(1.2)' }),
          transition: `opacity ${typeof transition === 'number' ? transition : 0}ms`,
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ box: { overflow: 'hidden' } });
