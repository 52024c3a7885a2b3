import { StyleSheet, View } from 'react-native';
import type { Sticker } from '../../data/reels/look';
import { RADIUS, ROW_GAP, SPACING, useRoles } from '../../theme';
import { Button } from '../../ui/Button';
import { ChipRow } from '../../ui/ChipRow';
import { choiceKeys, tabStop } from '../../ui/choiceKeys';
import { Group } from '../../ui/form/Group';
import { Icon } from '../../ui/Icon';
import { IconButton } from '../../ui/IconButton';
import { PressableScale } from '../../ui/PressableScale';
import { Text } from '../../ui/Text';
import { TextField } from '../../ui/TextField';
import { AURAS, MOST, type ReelForm, STICKER_PLACES } from './form';
import type { Tool } from './Preview';

const percent = (y: number) => `${Math.round(y * 100)}%`;

export const NEW_STICKER: Sticker = { text: '', y: 0.4, style: 'glow' };

interface ToolPanelProps {
  tool: Tool;
  form: ReelForm;
  set: (changes: Partial<ReelForm>) => void;
  /** The one that is being written. */
  sticker: Sticker | null;
  onSticker: (sticker: Sticker | null) => void;
}

/** What is laid on the picture. */
export function ToolPanel({ tool, form, set, sticker, onSticker }: ToolPanelProps) {
  const roles = useRoles();
  return (
    <View style={[styles.panel, { backgroundColor: roles.fill }]}>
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
          maxLength={MOST.sound}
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
  /** The one that is being written; null while there is none. */
  draft: Sticker | null;
  onDraft: (draft: Sticker | null) => void;
}

/** Words on the picture. */
function TextTool({ stickers, onChange, draft, onDraft }: TextToolProps) {
  const add = () => {
    const text = draft?.text.trim();
    if (!draft || !text) return;
    onChange([...stickers, { ...draft, text }]);
    onDraft(null);
  };
  return (
    <Group label="Text overlays & stickers" style={styles.group}>
      {stickers.map(({ text, y }, place) => (
        <View key={place} style={styles.sticker}>
          <Text variant="row" numberOfLines={1} style={styles.words}>
            “{text}”
          </Text>
          <Text variant="caption">(y: {percent(y)})</Text>
          <IconButton
            kind="plain"
            icon="trash-2"
            iconSize={18}
            label={`Delete “${text}”`}
            onPress={() => onChange(stickers.filter((_, at) => at !== place))}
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
            maxLength={MOST.sticker}
            value={draft.text}
            onChangeText={(text) => onDraft({ ...draft, text })}
            onSubmitEditing={add}
          />
          <Group label={`Position Y: ${percent(draft.y)}`}>
            <ChipRow
              wrap
              label="Position"
              options={STICKER_PLACES.map(([y, label]) => ({ key: String(y), label }))}
              value={String(draft.y)}
              onChange={(y) => onDraft({ ...draft, y: Number(y) })}
            />
          </Group>
          <Group label="Sticker Style">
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
          </Group>
          <View style={styles.buttons}>
            <Button kind="soft" label="Add" disabled={!draft.text.trim()} onPress={add} style={styles.half} />
            <Button kind="ghost" label="Cancel" onPress={() => onDraft(null)} style={styles.half} />
          </View>
        </>
      )}
    </Group>
  );
}

/** The light around the reel. */
function AuraTool({ color, onChange }: { color: string; onChange: (color: string) => void }) {
  const roles = useRoles();
  return (
    <Group label="Reel backdrop aura lighting">
      <View role="radiogroup" aria-label="Reel backdrop aura lighting" {...choiceKeys} style={styles.auras}>
        {AURAS.map(([aura, name]) => (
          <PressableScale
            key={aura}
            accessibilityRole="radio"
            accessibilityLabel={name}
            accessibilityState={{ checked: aura === color }}
            tabIndex={tabStop(aura === color)}
            haptic="select"
            onPress={() => onChange(aura)}
            style={[
              styles.aura,
              { backgroundColor: aura, borderColor: aura === color ? roles.text : 'transparent' },
            ]}
          >
            {aura === color && <Icon name="check" size={20} color={roles.on(aura)} />}
          </PressableScale>
        ))}
      </View>
    </Group>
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
