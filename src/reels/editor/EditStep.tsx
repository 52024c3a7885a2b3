import { useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import type { PickedMedia } from '../../device/files/pickMedia';
import { useFieldInSight } from '../../device/keyboard';
import { SPACING } from '../../theme';
import { Shield } from '../../ui/overlay/Shield';
import { isVideo, LAST_SECOND } from './form';
import { Leaving } from './Leaving';
import { Preview, type Tool } from './Preview';
import { ReelFields } from './ReelFields';
import { NEW_STICKER, ToolPanel } from './Tools';
import { Trimmer } from './Trimmer';
import { useFrames } from './useFrames';
import type { NewReelState } from './useNewReel';

const PREVIEW = 252;
/** While somebody writes on a small phone, the fields need the room more. */
const SMALL_PREVIEW = 110;
const FIELDS = 190;

/** The picture stays in view; what dresses it scrolls below. */
export function EditStep({ reel, file }: { reel: NewReelState; file: PickedMedia }) {
  const { form, set, sticker, stickers, setSticker, leaving } = reel;
  const [room, setRoom] = useState(0);
  const [tool, setTool] = useState<Tool | null>(null);
  const [played, setPlayed] = useState({ position: 0, duration: (file.durationMs ?? 0) / 1000 });
  const seconds = played.duration || LAST_SECOND;
  const frames = useFrames(file, played.duration);
  const scroller = useRef<ScrollViewInstance>(null);
  const fieldInSight = useFieldInSight(scroller);

  const openTool = (next: Tool) => {
    const isNew = tool !== next;
    setTool(isNew ? next : null);
    set({ stickers });
    setSticker(isNew && next === 'text' && !stickers.length ? NEW_STICKER : null);
  };
  const isSent = !!leaving;
  const isLow = room > 0 && room < PREVIEW + FIELDS;
  return (
    <View onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)} style={styles.whole}>
      <View>
        <Shield on={isSent}>
          <Preview
            file={file}
            form={form}
            height={isLow ? SMALL_PREVIEW : PREVIEW}
            still={frames[0]}
            stickers={stickers}
            plays={!isSent}
            tool={tool}
            onTool={openTool}
            onPosition={(position, duration) => setPlayed({ position, duration })}
          />
        </Shield>
        {leaving && <Leaving reel={leaving} onStop={reel.stop} />}
      </View>
      <ScrollView
        ref={scroller}
        {...fieldInSight}
        style={styles.whole}
        contentContainerStyle={styles.fields}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="interactive"
      >
        <Shield
          on={isSent}
          pointerEvents={isSent ? 'none' : 'auto'}
          style={[styles.groups, isSent && styles.off]}
        >
          {tool && <ToolPanel {...{ tool, form, set, sticker }} onSticker={setSticker} />}
          {isVideo(file) && seconds >= 1 && (
            <Trimmer
              trim={form.trim}
              onChange={(trim) => set({ trim })}
              seconds={seconds}
              position={played.position}
              frames={frames}
            />
          )}
          <ReelFields form={form} set={set} />
        </Shield>
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  whole: { flex: 1 },
  fields: { padding: SPACING.lg, paddingTop: SPACING.md },
  groups: { gap: SPACING.lg },
  off: { opacity: 0.4 },
});
