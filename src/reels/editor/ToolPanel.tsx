import { StyleSheet, View } from 'react-native';
import type { Sticker } from '../../data/reels/reelMetadata';
import { RADIUS, ROW_GAP, SPACING, useColors } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { FieldGroup } from '../../ui/form/FieldGroup';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { arrowKeyNavigation, rovingTabIndex } from '../../ui/rovingFocus';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import type { EditorTool } from './ReelPreview';
import { AURA_OPTIONS, REEL_TEXT_LENGTHS, type ReelForm, STICKER_POSITIONS } from './reelForm';

const toPercent = (y: number) => `${Math.round(y * 100)}%`;

export const NEW_STICKER: Sticker = { text: '', y: 0.4, style: 'glow' };

interface ToolPanelProps {
  tool: EditorTool;
  form: ReelForm;
  set: (changes: Partial<ReelForm>) => void;
  /** Sticker that is being typed. */
  sticker: Sticker | null;
  onSticker: (sticker: Sticker | null) => void;
}

export function ToolPanel({ tool, form, set, sticker, onSticker }: ToolPanelProps) {
  const colors = useColors();
  return (
    <View style={[styles.panel, { backgroundColor: colors.fill }]}>
      {tool === 'text' && (
        <TextTool
          stickers={form.stickers}
          onChange={(stickers) => set({ stickers })}
          draft={sticker}
          onDraft={onSticker}
        />
      )}
      {tool === 'sound' && (
        <TextField
          label="Sound name (optional)"
          icon="music"
          placeholder="Original sound or artist — track name"
          maxLength={REEL_TEXT_LENGTHS.sound}
          value={form.sound}
          onChangeText={(sound) => set({ sound })}
        />
      )}
      {tool === 'aura' && <AuraTool color={form.vibeColor} onChange={(vibeColor) => set({ vibeColor })} />}
    </View>
  );
}

interface TextToolProps {
  stickers: Sticker[];
  onChange: (stickers: Sticker[]) => void;
  /** Sticker that is being typed, if any. */
  draft: Sticker | null;
  onDraft: (draft: Sticker | null) => void;
}

function TextTool({ stickers, onChange, draft, onDraft }: TextToolProps) {
  const add = () => {
    const text = draft?.text.trim();
    if (!draft || !text) return;
    onChange([...stickers, { ...draft, text }]);
    onDraft(null);
  };
  return (
    <FieldGroup label="Text overlays & stickers" style={styles.group}>
      {stickers.map(({ text, y }, index) => (
        <View key={index} style={styles.sticker}>
          <Text variant="row" numberOfLines={1} style={styles.words}>
            “{text}”
          </Text>
          <Text variant="caption">(y: {toPercent(y)})</Text>
          <IconButton
            kind="plain"
            icon="trash-2"
            iconSize={18}
            label={`Delete “${text}”`}
            onPress={() => onChange(stickers.filter((_, at) => at !== index))}
          />
        </View>
      ))}
      {!draft ? (
        <Button
          kind="secondary"
          icon="plus"
          label="Add Text Sticker overlay"
          onPress={() => onDraft(NEW_STICKER)}
        />
      ) : (
        <>
          <TextField
            hideLabel
            label="Sticker text"
            placeholder="Sticker Text..."
            maxLength={REEL_TEXT_LENGTHS.sticker}
            value={draft.text}
            onChangeText={(text) => onDraft({ ...draft, text })}
            onSubmitEditing={add}
          />
          <FieldGroup label={`Position Y: ${toPercent(draft.y)}`}>
            <ChipRow
              wrap
              label="Position"
              options={STICKER_POSITIONS.map(([y, label]) => ({ key: String(y), label }))}
              value={String(draft.y)}
              onChange={(y) => onDraft({ ...draft, y: Number(y) })}
            />
          </FieldGroup>
          <FieldGroup label="Sticker Style">
            <ChipRow
              wrap
              label="Sticker Style"
              options={[
                { key: 'glow', label: 'Neon Glow' },
                { key: 'box', label: 'Dark Box' },
              ]}
              value={draft.style}
              onChange={(style) => onDraft({ ...draft, style })}
            />
          </FieldGroup>
          <View style={styles.buttons}>
            <Button kind="soft" label="Add" disabled={!draft.text.trim()} onPress={add} style={styles.half} />
            <Button kind="ghost" label="Cancel" onPress={() => onDraft(null)} style={styles.half} />
          </View>
        </>
      )}
    </FieldGroup>
  );
}

function AuraTool({ color, onChange }: { color: string; onChange: (color: string) => void }) {
  const colors = useColors();
  return (
    <FieldGroup label="Reel backdrop aura lighting">
      <View
        role="radiogroup"
        aria-label="Reel backdrop aura lighting"
        {...arrowKeyNavigation}
        style={styles.auras}
      >
        {AURA_OPTIONS.map(([aura, name]) => (
          <PressableScale
            key={aura}
            accessibilityRole="radio"
            accessibilityLabel={name}
            accessibilityState={{ checked: aura === color }}
            tabIndex={rovingTabIndex(aura === color)}
            haptic="select"
            onPress={() => onChange(aura)}
            style={[
              styles.aura,
              { backgroundColor: aura, borderColor: aura === color ? colors.text : 'transparent' },
            ]}
          >
            {aura === color && <Icon name="check" size={20} color={colors.on(aura)} />}
          </PressableScale>
        ))}
      </View>
    </FieldGroup>
  );
}

const styles = StyleSheet.create({
  panel: { padding: SPACING.md, borderRadius: RADIUS.glass },
  group: { gap: ROW_GAP },
  sticker: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: SPACING.sm },
  words: { flex: 1 },
  buttons: { flexDirection: 'row', gap: SPACING.sm },
  half: { flex: 1 },
  auras: { flexDirection: 'row', gap: SPACING.md },
  aura: {
    width: 44,
    height: 44,
    borderRadius: 22,
    borderWidth: 3,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
