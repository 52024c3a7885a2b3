import { useRef, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { alpha, SPACING, TEXT_STYLES, useColors } from '../../theme';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { SmartImage } from '../../ui/media/SmartImage';
import { Text } from '../../ui/Text';
import { usePan } from '../../ui/usePan';
import { isValidTrim, MAX_TRIM_SECONDS, parseEndSecond, parseStartSecond, type ReelForm } from './reelForm';

type TrimRange = ReelForm['trim'];

interface VideoTrimmerProps {
  trim: TrimRange;
  onChange: (trim: TrimRange) => void;
  /** Duration of the video in seconds. */
  seconds: number;
  /** Playback position in seconds. */
  position: number;
  frames: string[];
}

/** Selects the looped part of the video by dragging or typing. */
export function VideoTrimmer({ trim, onChange, seconds, position, frames }: VideoTrimmerProps) {
  const colors = useColors();
  const [width, setWidth] = useState(0);
  const { start, end } = trim;
  const last = Math.min(MAX_TRIM_SECONDS, Math.floor(seconds));
  const at = (second: number) => (Math.min(second, seconds) / seconds) * width;
  const secondAt = (x: number) => Math.round((x / width) * seconds);
  const overlay = { backgroundColor: alpha(colors.surface, 0.72) };
  return (
    <FieldGroup
      label="Video crop loop bounds"
      end={
        <Text variant="caption">
          {isValidTrim(trim) ? `${Math.min(end, Math.round(seconds)) - start} s` : ''}
        </Text>
      }
    >
      <View
        aria-hidden
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={[styles.track, { backgroundColor: colors.fillStrong }]}
      >
        <View style={styles.frames}>
          {frames.map((frame) => (
            <SmartImage key={frame} source={frame} style={styles.frame} />
          ))}
        </View>
        {isValidTrim(trim) && width > 0 && (
          <>
            <View style={[styles.left, overlay, { width: at(start) }]} />
            <View style={[styles.right, overlay, { width: width - at(end) }]} />
            <View
              style={[
                styles.part,
                { left: at(start), width: at(end) - at(start), borderColor: colors.primary },
              ]}
            />
            <View style={[styles.now, { left: at(position) }]} />
            <Handle
              x={at(start)}
              onMove={(x) => onChange({ start: Math.min(Math.max(0, secondAt(x)), end - 1), end })}
            />
            <Handle
              isEnd
              x={at(end)}
              onMove={(x) => onChange({ start, end: Math.max(Math.min(last, secondAt(x)), start + 1) })}
            />
          </>
        )}
      </View>
      <View style={styles.numbers}>
        <SecondInput
          label="Start second"
          value={start}
          onType={(text) => onChange({ start: parseStartSecond(text), end })}
        />
        <SecondInput
          label={`End second (max ${MAX_TRIM_SECONDS}s)`}
          value={end}
          onType={(text) => onChange({ start, end: parseEndSecond(text) })}
        />
      </View>
      {!isValidTrim(trim) && (
        <Text variant="caption" role="status">
          The start has to come before the end. Until then the whole video plays.
        </Text>
      )}
    </FieldGroup>
  );
}

function Handle({ x, isEnd, onMove }: { x: number; isEnd?: boolean; onMove: (x: number) => void }) {
  const colors = useColors();
  const from = useRef<number | null>(null);
  const handleRelease = () => {
    from.current = null;
  };
  const pan = usePan({
    shouldHandle: ({ dx }) => Math.abs(dx) > 2,
    onMove({ dx }) {
      from.current ??= x;
      onMove(from.current + dx);
    },
    onEnd: handleRelease,
    onInterrupted: handleRelease,
  });
  return (
    <View
      {...pan}
      style={[
        styles.reach,
        { left: x - HANDLE_TOUCH_WIDTH / 2 + (isEnd ? -HANDLE_WIDTH / 2 : HANDLE_WIDTH / 2) },
      ]}
    >
      <View
        style={[styles.handle, isEnd ? styles.rightEnd : styles.leftEnd, { backgroundColor: colors.primary }]}
      >
        <View style={[styles.grip, { backgroundColor: colors.onPrimary }]} />
      </View>
    </View>
  );
}

interface SecondInputProps {
  label: string;
  value: number;
  onType: (text: string) => void;
}

/** Keeps the typed text until blur. */
function SecondInput({ label, value, onType }: SecondInputProps) {
  const colors = useColors();
  const [text, setText] = useState<string | null>(null);
  return (
    <View style={styles.second}>
      <Text variant="caption" aria-hidden>
        {label}
      </Text>
      <TextInput
        aria-label={label}
        inputMode="numeric"
        selectTextOnFocus
        maxLength={3}
        value={text ?? String(value)}
        onChangeText={(text) => {
          setText(text);
          onType(text);
        }}
        onBlur={() => setText(null)}
        style={[styles.number, { color: colors.text }]}
      />
    </View>
  );
}

const TRACK_HEIGHT = 48;
const HANDLE_WIDTH = 13;
const HANDLE_TOUCH_WIDTH = 44;

const styles = StyleSheet.create({
  track: { height: TRACK_HEIGHT, borderRadius: 10 },
  frames: { flex: 1, flexDirection: 'row', borderRadius: 10, overflow: 'hidden' },
  frame: { flex: 1, height: TRACK_HEIGHT },
  left: {
    position: 'absolute',
    left: 0,
    top: 0,
    bottom: 0,
    borderTopLeftRadius: 10,
    borderBottomLeftRadius: 10,
  },
  right: {
    position: 'absolute',
    right: 0,
    top: 0,
    bottom: 0,
    borderTopRightRadius: 10,
    borderBottomRightRadius: 10,
  },
  part: { position: 'absolute', top: 0, bottom: 0, borderWidth: 3, borderRadius: 10, pointerEvents: 'none' },
  now: {
    position: 'absolute',
    top: -4,
    bottom: -4,
    width: 3,
    marginLeft: -1.5,
    borderRadius: 2,
    backgroundColor: '#ffffff',
    pointerEvents: 'none',
  },
  reach: { position: 'absolute', top: 0, bottom: 0, width: HANDLE_TOUCH_WIDTH, alignItems: 'center' },
  handle: { flex: 1, width: HANDLE_WIDTH, alignItems: 'center', justifyContent: 'center' },
  leftEnd: { borderTopLeftRadius: 10, borderBottomLeftRadius: 10 },
  rightEnd: { borderTopRightRadius: 10, borderBottomRightRadius: 10 },
  grip: { width: 3, height: 16, borderRadius: 2 },
  numbers: { flexDirection: 'row', justifyContent: 'space-between', marginVertical: -SPACING.sm },
  second: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  number: { ...TEXT_STYLES.row, lineHeight: undefined, fontWeight: '900', width: 28, height: 44, padding: 0 },
});
