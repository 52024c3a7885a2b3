import { useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import type { PickedMedia } from '../../device/files/pickMedia';
import { useKeepFieldVisible } from '../../device/keyboard';
import { SPACING } from '../../theme';
import { InertView } from '../../ui/overlay/InertView';
import { ReelFields } from './ReelFields';
import { type EditorTool, ReelPreview } from './ReelPreview';
import { isVideo, MAX_TRIM_SECONDS } from './reelForm';
import { NEW_STICKER, ToolPanel } from './ToolPanel';
import { UploadProgress } from './UploadProgress';
import type { ReelEditorState } from './useReelEditor';
import { useVideoFrames } from './useVideoFrames';
import { VideoTrimmer } from './VideoTrimmer';

const PREVIEW_HEIGHT = 252;
/** Preview height on small phones while the keyboard is open. */
const SMALL_PREVIEW_HEIGHT = 110;
const MIN_FIELDS_HEIGHT = 190;

/** Preview of the reel with its form; only the form scrolls. */
export function EditStep({ reel, file }: { reel: ReelEditorState; file: PickedMedia }) {
  const { form, set, sticker, stickers, setSticker, leaving } = reel;
  const [availableHeight, setAvailableHeight] = useState(0);
  const [tool, setTool] = useState<EditorTool | null>(null);
  const [playback, setPlayback] = useState({ position: 0, duration: (file.durationMs ?? 0) / 1000 });
  const seconds = playback.duration || MAX_TRIM_SECONDS;
  const frames = useVideoFrames(file, playback.duration);
  const scroller = useRef<ScrollViewInstance>(null);
  const fieldInSight = useKeepFieldVisible(scroller);

  const openTool = (next: EditorTool) => {
    const isNew = tool !== next;
    setTool(isNew ? next : null);
    set({ stickers });
    setSticker(isNew && next === 'text' && !stickers.length ? NEW_STICKER : null);
  };
  const isSent = !!leaving;
  const isLow = availableHeight > 0 && availableHeight < PREVIEW_HEIGHT + MIN_FIELDS_HEIGHT;
  return (
    <View onLayout={({ nativeEvent }) => setAvailableHeight(nativeEvent.layout.height)} style={styles.whole}>
      <View>
        <InertView isInert={isSent}>
          <ReelPreview
            file={file}
            form={form}
            height={isLow ? SMALL_PREVIEW_HEIGHT : PREVIEW_HEIGHT}
            firstFrame={frames[0]}
            stickers={stickers}
            plays={!isSent}
            tool={tool}
            onTool={openTool}
            onPosition={(position, duration) => setPlayback({ position, duration })}
          />
        </InertView>
        {leaving && <UploadProgress reel={leaving} onStop={reel.stop} />}
      </View>
      <ScrollView
        ref={scroller}
        {...fieldInSight}
        style={styles.whole}
        contentContainerStyle={styles.fields}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="interactive"
      >
        <InertView
          isInert={isSent}
          pointerEvents={isSent ? 'none' : 'auto'}
          style={[styles.groups, isSent && styles.off]}
        >
          {tool && <ToolPanel {...{ tool, form, set, sticker }} onSticker={setSticker} />}
          {isVideo(file) && seconds >= 1 && (
            <VideoTrimmer
              trim={form.trim}
              onChange={(trim) => set({ trim })}
              seconds={seconds}
              position={playback.position}
              frames={frames}
            />
          )}
          <ReelFields form={form} set={set} />
        </InertView>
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
