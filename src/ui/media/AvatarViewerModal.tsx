/*
 * Shows one picture or video above the whole app, in a portal, with a title bar and a close
 * button. The outer component registers with the back handling and mounts the inner one only while
 * visible; the inner one runs the animation, takes the focus and chooses what to show. The close
 * button, the tap layer and the accessibility escape gesture all end in `onClose`, and the parent
 * then has to set `visible` to false.
 */
import { type ReactNode, use, useRef, useState } from 'react';
import { Pressable, StyleSheet, View, type ViewInstance } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { GUTTER, SPACING } from '../../theme';
import { Icon } from '../Icon';
import { IconButton } from '../IconButton';
import { Lazy } from '../lazyComponent';
import { initialOf } from '../letterAvatar';
import { MotionView } from '../motion/MotionView';
import { useBackClose } from '../overlay/backStack';
import { LayerOpenContext } from '../overlay/LayerOpenContext';
import { OverlayPortal } from '../overlay/OverlayPortal';
import { useDialogFocus } from '../overlay/useDialogFocus';
import { useLayerMotion } from '../overlay/useLayerMotion';
import { Text } from '../Text';
import { useWindow } from '../useWindow';
import { SmartImage } from './SmartImage';

export interface AvatarViewerProps {
  visible: boolean;
  onClose: () => void;
  /** URL of the original picture, not of a smaller size. */
  uri?: string | null;
  username?: string | null;
  /** Title for pictures that don't show a user. */
  title?: string | null;
  isVideo?: boolean;
  /** An action shown before the close button. */
  action?: ReactNode;
}

/**
 * Stays at module level because `Lazy` remembers loaded code by the identity of this function. An
 * arrow function written inline would be a new key on each render, so loaded code would not be
 * found and the loading effect would start again.
 */
const player = () => import('./AutoPlayVideo');

/** Shows a picture or video in full screen. A tap closes it, except on a video. */
export function AvatarViewerModal({ visible, ...rest }: AvatarViewerProps) {
  // Called before the early return, since hooks must run on every render, and so that it also
  // learns when the viewer is hidden.
  useBackClose(visible, rest.onClose);
  if (!visible) return null;
  return (
    <OverlayPortal>
      <Viewer key={rest.uri} {...rest} />
    </OverlayPortal>
  );
}

export default AvatarViewerModal;

/**
 * Chooses between three bodies: the player, the picture, or the initial with a message when there
 * is no address or the picture failed. The layer that closes on a tap lies over a picture but
 * behind a video, so the player's controls keep their touches and only a tap beside it closes. The
 * title bar is drawn last and stays reachable above that layer.
 */
function Viewer({ uri, username, title, isVideo, action, onClose }: Omit<AvatarViewerProps, 'visible'>) {
  const { top, bottom } = useSafeAreaInsets();
  const window = useWindow();
  // Taken from the context, because `visible` is not passed down. Animation and focus both follow
  // this value.
  const open = use(LayerOpenContext);
  const { backdrop, body } = useLayerMotion('card', open, window.height, window.width);
  // Points at the dialog's root, whose `tabIndex` of -1 lets code focus it without making it a tab
  // stop.
  const view = useRef<ViewInstance>(null);
  useDialogFocus(view, open);
  // Starts as false for each new address, because the `key` on `Viewer` remounts it when `uri`
  // changes. One failed picture therefore doesn't hide the next.
  const [isLost, setLost] = useState(false);
  // A name made of spaces becomes empty and counts as missing: the label is "Photo", the heading
  // is empty and the initial is a question mark.
  const name = username?.trim();
  // The video box is 16:9 at this width, but at most 70 percent of the window's height. A width of
  // 1200 would need 675, yet in a window 800 high the box gets 560.
  const wide = window.width - 2 * GUTTER;
  const label = title || (name ? `Photo of ${name}` : 'Photo');
  return (
    <MotionView
      ref={view}
      role="dialog"
      aria-label={label}
      accessibilityViewIsModal
      onAccessibilityEscape={onClose}
      tabIndex={-1}
      style={[StyleSheet.absoluteFill, styles.ground, backdrop]}
    >
      <MotionView style={[StyleSheet.absoluteFill, { paddingTop: top, paddingBottom: bottom }, body]}>
        {uri && isVideo ? (
          <View style={styles.none}>
            <Pressable onPress={onClose} accessible={false} tabIndex={-1} style={StyleSheet.absoluteFill} />
            <View style={{ width: wide, height: Math.min((wide * 9) / 16, window.height * 0.7) }}>
              <Lazy
                load={player}
                props={{
                  source: uri,
                  isVisible: true,
                  controls: true,
                  resizeMode: 'contain' as const,
                  style: StyleSheet.absoluteFill,
                }}
              />
            </View>
          </View>
        ) : uri && !isLost ? (
          <SmartImage
            source={uri}
            contentFit="contain"
            fallbackColor="transparent"
            accessibilityLabel={label}
            onError={() => setLost(true)}
            style={styles.picture}
          />
        ) : (
          <View style={styles.none}>
            <View style={styles.letter}>
              <Text color="#ffffff" allowFontScaling={false} style={styles.initial}>
                {initialOf(name)}
              </Text>
            </View>
            <Icon name="image" color="#ffffff" />
            <Text color="#ffffff">{uri ? 'Picture could not be loaded' : 'No profile picture yet'}</Text>
          </View>
        )}
      </MotionView>
      {!isVideo && (
        <Pressable
          onPress={onClose}
          accessible={false}
          tabIndex={-1}
          aria-hidden
          style={StyleSheet.absoluteFill}
        />
      )}
      <View style={[styles.head, { top: top + SPACING.sm }]}>
        <Text variant="row" color="#ffffff" numberOfLines={1} style={styles.name}>
          {title || (name ? `@${name}` : '')}
        </Text>
        {action}
        <IconButton kind="scrim" icon="x" label="Close" onPress={onClose} />
      </View>
    </MotionView>
  );
}

/**
 * `box-none` on the title bar lets taps on its empty space through to the layer below, while its
 * buttons still react.
 */
const styles = StyleSheet.create({
  ground: { backgroundColor: 'rgba(0,0,0,0.96)' },
  picture: { flex: 1 },
  none: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: SPACING.md },
  letter: {
    width: 160,
    height: 160,
    borderRadius: 80,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: 'rgba(255,255,255,0.12)',
  },
  initial: { fontSize: 64, lineHeight: 80, fontWeight: '800' },
  head: {
    position: 'absolute',
    left: SPACING.lg,
    right: SPACING.md,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    pointerEvents: 'box-none',
  },
  name: { flex: 1 },
});
