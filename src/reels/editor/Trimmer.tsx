import { useRef, useState } from 'react';
import { StyleSheet, TextInput, View } from 'react-native';
import { alpha, SPACING, TYPE, useRoles } from '../../theme';
import { Group } from '../../ui/form/Group';
import { SmartImage } from '../../ui/media/SmartImage';
import { Text } from '../../ui/Text';
import { usePan } from '../../ui/usePan';
import { endSecond, isPart, LAST_SECOND, type ReelForm, startSecond } from './form';

type Trim = ReelForm['trim'];

interface TrimmerProps {
  trim: Trim;
  onChange: (trim: Trim) => void;
  /** How long the whole is, and where it plays. */
  seconds: number;
  position: number;
  frames: string[];
}

/** Which part of the video is played over and over: by hand, or as numbers. */
export function Trimmer({ trim, onChange, seconds, position, frames }: TrimmerProps) {
  const roles = useRoles();
  const [width, setWidth] = useState(0);
  const { start, end } = trim;
  const last = Math.min(LAST_SECOND, Math.floor(seconds));
  const at = (second: number) => (Math.min(second, seconds) / seconds) * width;
  const secondAt = (x: number) => Math.round((x / width) * seconds);
  const veil = { backgroundColor: alpha(roles.surface, 0.72) };
  return (
    <Group
      label="Video crop loop bounds"
      end={
        <Text variant="caption">{isPart(trim) ? `${Math.min(end, Math.round(seconds)) - start} s` : ''}</Text>
      }
    >
      <View
        aria-hidden
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        style={[styles.track, { backgroundColor: roles.fillStrong }]}
      >
        <View style={styles.frames}>
          {frames.map((frame) => (
            <SmartImage key={frame} source={frame} style={styles.frame} />
          ))}
        </View>
        {isPart(trim) && width > 0 && (
          <>
            <View style={[styles.left, veil, { width: at(start) }]} />
            <View style={[styles.right, veil, { width: width - at(end) }]} />
            <View
              style={[
                styles.part,
                { left: at(start), width: at(end) - at(start), borderColor: roles.primary },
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
        <Second
          label="Start second"
          value={start}
          onType={(typed) => onChange({ start: startSecond(typed), end })}
        />
        <Second
          label={`End second (max ${LAST_SECOND}s)`}
          value={end}
          onType={(typed) => onChange({ start, end: endSecond(typed) })}
        />
      </View>
      {!isPart(trim) && (
        <Text variant="caption" role="status">
          The start has to come before the end. Until then the whole video plays.
        </Text>
      )}
    </Group>
  );
}

function Handle({ x, isEnd, onMove }: { x: number; isEnd?: boolean; onMove: (x: number) => void }) {
  const roles = useRoles();
  const from = useRef<number | null>(null);
  const letGo = () => {
    from.current = null;
  };
  const pan = usePan({
    claims: ({ dx }) => Math.abs(dx) > 2,
    onMove({ dx }) {
      from.current ??= x;
      onMove(from.current + dx);
    },
    onEnd: letGo,
    onLost: letGo,
  });
  return (
    <View {...pan} style={[styles.reach, { left: x - REACH / 2 + (isEnd ? -HANDLE / 2 : HANDLE / 2) }]}>
      <View
        style={[styles.handle, isEnd ? styles.rightEnd : styles.leftEnd, { backgroundColor: roles.primary }]}
      >
        <View style={[styles.grip, { backgroundColor: roles.onPrimary }]} />
      </View>
    </View>
  );
}

interface SecondProps {
  label: string;
  value: number;
  onType: (typed: string) => void;
}

/** What is typed stays as it is until the cursor leaves. */
function Second({ label, value, onType }: SecondProps) {
  const roles = useRoles();
  const [typed, setTyped] = useState<string | null>(null);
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
        value={typed ?? String(value)}
        onChangeText={(text) => {
          setTyped(text);
          onType(text);
        }}
        onBlur={() => setTyped(null)}
        style={[styles.number, { color: roles.text }]}
      />
    </View>
  );
}

const HEIGHT = 48;
const HANDLE = 13;
const REACH = 44;

const styles = StyleSheet.create({
  track: { height: HEIGHT, borderRadius: 10 },
  frames: { flex: 1, flexDirection: 'row', borderRadius: 10, overflow: 'hidden' },
  frame: { flex: 1, height: HEIGHT },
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
  reach: { position: 'absolute', top: 0, bottom: 0, width: REACH, alignItems: 'center' },
  handle: { flex: 1, width: HANDLE, alignItems: 'center', justifyContent: 'center' },
  leftEnd: { borderTopLeftRadius: 10, borderBottomLeftRadius: 10 },
  rightEnd: { borderTopRightRadius: 10, borderBottomRightRadius: 10 },
  grip: { width: 3, height: 16, borderRadius: 2 },
  numbers: { flexDirection: 'row', justifyContent: 'space-between', marginVertical: -SPACING.sm },
  second: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  number: { ...TYPE.row, lineHeight: undefined, fontWeight: '900', width: 28, height: 44, padding: 0 },
});
