import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { DoorProps } from '../../shell/doors';
import { type Area, CLOSEST, cutArea } from '../../shell/pictures/cutArea';
import { RADIUS, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { IconButton } from '../../ui/IconButton';
import { Picture } from '../../ui/media/Picture';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { usePan } from '../../ui/usePan';
import { useWindow } from '../../ui/useWindow';
import { moveKeys } from './moveKeys';

const STEP = 1.25;
/** A sheet is at most this part of the window high, and so much of it is not the picture. */
const SHEET_PART = 0.88;
const BESIDES = 245;
const LOWEST = 160;
/** A press of an arrow key moves it by this part of the frame. */
const NUDGE = 0.05;

/** Lets somebody say which part of a picture counts: they move it in its frame and come closer. */
export default function CutPicture({ uri, width, height, shape, onCut, onClose }: DoorProps<'cutPicture'>) {
  const roles = useRoles();
  const picture = { width, height };
  const room = Math.max(LOWEST, useWindow().height * SHEET_PART - BESIDES);
  const [frame, setFrame] = useState(0);
  const [zoom, setZoom] = useState(1);
  const [middle, setMiddle] = useState({ x: width / 2, y: height / 2 });
  const area = cutArea(picture, shape, middle, zoom);
  const scale = frame / area.width;

  /** What lies in the frame moves by so many points of the picture. */
  const move = ({ x, y, width: across, height: down }: Area, right: number, below: number) => {
    const moved = cutArea(picture, shape, { x: x + across / 2 - right, y: y + down / 2 - below }, zoom);
    setMiddle({ x: moved.x + moved.width / 2, y: moved.y + moved.height / 2 });
  };

  const start = useRef<Area | null>(null);
  const letGo = () => {
    start.current = null;
  };
  const pan = usePan({
    claims: ({ dx, dy }) => Math.abs(dx) + Math.abs(dy) > 2,
    onMove({ dx, dy }) {
      start.current ??= area;
      move(start.current, dx / scale, dy / scale);
    },
    onEnd: letGo,
    onLost: letGo,
  });

  const answer = (part: Area | null) => {
    onCut(part);
    onClose();
  };
  const isRound = shape[0] === shape[1];
  return (
    <Sheet
      title="Place your picture"
      caption="Move it until it looks right."
      onClose={() => answer(null)}
      closeOnVeil={false}
      footer={<Button label="Use picture" wide onPress={() => answer(area)} />}
    >
      <View
        {...pan}
        {...moveKeys((right, below) => move(area, right * area.width * NUDGE, below * area.width * NUDGE))}
        onLayout={({ nativeEvent }) => setFrame(nativeEvent.layout.width)}
        style={[
          styles.frame,
          {
            aspectRatio: shape[0] / shape[1],
            maxWidth: (room * shape[0]) / shape[1],
            backgroundColor: roles.fill,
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
        {isRound && (
          <View style={[styles.round, { width: frame * 2, height: frame * 2, borderWidth: frame / 2 }]} />
        )}
      </View>
      <View style={styles.zoom}>
        <IconButton
          icon="zoom-out"
          label="Further away"
          disabled={zoom <= 1}
          onPress={() => setZoom(Math.max(1, zoom / STEP))}
        />
        <Text variant="label" color="muted">
          {Math.round(zoom * 100)} %
        </Text>
        <IconButton
          icon="zoom-in"
          label="Closer"
          disabled={zoom >= CLOSEST}
          onPress={() => setZoom(Math.min(CLOSEST, zoom * STEP))}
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
  // Its border darkens what lies outside the circle.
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
