import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type CropArea, cropArea, MAX_ZOOM } from '../../shell/pictures/cropArea';
import type { ScreenProps } from '../../shell/screens';
import { RADIUS, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { Picture } from '../../ui/media/Picture';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { usePan } from '../../ui/usePan';
import { useWindow } from '../../ui/useWindow';
import { arrowKeyProps } from './arrowKeyProps';

const ZOOM_STEP = 1.25;
/** Maximum height of a sheet, relative to the window. */
const SHEET_HEIGHT_RATIO = 0.88;
/** Height of the sheet's title and controls. */
const CONTROLS_HEIGHT = 245;
const MIN_FRAME_HEIGHT = 160;
/** Arrow keys move the picture by this part of the frame. */
const ARROW_KEY_STEP = 0.05;

/** Crops a picture: the user moves and zooms it in the frame. */
export default function CropPictureSheet({
  uri,
  width,
  height,
  shape,
  onCut,
  onClose,
}: ScreenProps<'cutPicture'>) {
  const colors = useColors();
  const picture = { width, height };
  const maxFrameHeight = Math.max(
    MIN_FRAME_HEIGHT,
    useWindow().height * SHEET_HEIGHT_RATIO - CONTROLS_HEIGHT,
  );
  const [frame, setFrame] = useState(0);
  const [zoom, setZoom] = useState(1);
  const [middle, setMiddle] = useState({ x: width / 2, y: height / 2 });
  const area = cropArea(picture, shape, middle, zoom);
  const scale = frame / area.width;

  /** Moves the visible area by the given pixels of the picture. */
  const move = ({ x, y, width: areaWidth, height: areaHeight }: CropArea, right: number, below: number) => {
    const movedArea = cropArea(
      picture,
      shape,
      { x: x + areaWidth / 2 - right, y: y + areaHeight / 2 - below },
      zoom,
    );
    setMiddle({ x: movedArea.x + movedArea.width / 2, y: movedArea.y + movedArea.height / 2 });
  };

  const start = useRef<CropArea | null>(null);
  const handleRelease = () => {
    start.current = null;
  };
  const pan = usePan({
    shouldHandle: ({ dx, dy }) => Math.abs(dx) + Math.abs(dy) > 2,
    onMove({ dx, dy }) {
      start.current ??= area;
      move(start.current, dx / scale, dy / scale);
    },
    onEnd: handleRelease,
    onInterrupted: handleRelease,
  });

  const finish = (cropArea: CropArea | null) => {
    onCut(cropArea);
    onClose();
  };
  const isCircle = shape[0] === shape[1];
  return (
    <Sheet
      title="Place your picture"
      caption="Move it until it looks right."
      onClose={() => finish(null)}
      closeOnBackdrop={false}
      footer={<Button label="Use picture" wide onPress={() => finish(area)} />}
    >
      <View
        {...pan}
        {...arrowKeyProps((right, below) =>
          move(area, right * area.width * ARROW_KEY_STEP, below * area.width * ARROW_KEY_STEP),
        )}
        onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout.width)}
        style={[
          styles.frame,
          {
            aspectRatio: shape[0] / shape[1],
            maxWidth: (maxFrameHeight * shape[0]) / shape[1],
            backgroundColor: colors.fill,
          },
        ]}
      >
        {frame > 0 && (
          <Picture
            source={{ uri }}
            contentFit="fill"
            style={{
              position: 'absolute',
              left: -area.x * scale,
              top: -area.y * scale,
              width: width * scale,
              height: height * scale,
            }}
          />
        )}
        {isCircle && (
          <View style={[styles.round, { width: frame * 2, height: frame * 2, borderWidth: frame / 2 }]} />
        )}
      </View>
      <View style={styles.zoom}>
        <IconButton
          icon="zoom-out"
          label="Further away"
          disabled={zoom <= 1}
          onPress={() => setZoom(Math.max(1, zoom / ZOOM_STEP))}
        />
        <Text variant="label" color="muted">
          {Math.round(zoom * 100)} %
        </Text>
        <IconButton
          icon="zoom-in"
          label="Closer"
          disabled={zoom >= MAX_ZOOM}
          onPress={() => setZoom(Math.min(MAX_ZOOM, zoom * ZOOM_STEP))}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  frame: {
    width: '100%',
    alignSelf: 'center',
    overflow: 'hidden',
    borderRadius: RADIUS.input,
    alignItems: 'center',
    justifyContent: 'center',
  },
  // The border darkens the area outside the circle.
  round: {
    position: 'absolute',
    pointerEvents: 'none',
    borderRadius: 9999,
    borderColor: 'rgba(0,0,0,0.55)',
  },
  zoom: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACING.lg,
    paddingTop: SPACING.md,
  },
});
