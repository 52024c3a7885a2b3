/*
 * Offers two ways to fill the form from an existing announcement: scanning a poster or pasting the
 * event's text. The text area is folded away until asked for, and opening it also shrinks the
 * poster tile so that both fit in one row. The open state, the pasted text and the outcome all
 * live in post, and this component only triggers scanAndFill or pasteAndFill. What they report
 * comes back as fillNotice and is shown at the bottom.
 */
import { useEffect } from 'react';
import { Keyboard, StyleSheet, View } from 'react-native';
import { ROW_GAP, SPACING, useColors } from '../theme';
import { Button } from '../ui/Button';
import { Icon } from '../ui/Icon';
import { Text } from '../ui/Text';
import { TextField } from '../ui/TextField';
import { warmUpParser } from './caption/warmUpParser';
import { PosterUploadTile } from './poster/PosterUploadTile';
import type { PostEventForm } from './usePostEvent';

/** Fills the form from a pasted announcement. */
export function PasteAnnouncementBox({ post }: { post: PostEventForm }) {
  const {
    scanProgress,
    scanAndFill,
    pasteOpen,
    setPasteOpen,
    pasteText,
    setPasteText,
    pasteAndFill,
    fillNotice,
  } = post;
  // Warms the parser up when the text area opens, before the host presses the fill button. The
  // result of warmUpParser is returned to React, so it must be undefined or a cleanup function,
  // which would then run on closing or unmounting.
  useEffect(() => (pasteOpen ? warmUpParser() : undefined), [pasteOpen]);
  return (
    <View style={styles.box}>
      <View style={pasteOpen && styles.row}>
        <PosterUploadTile progress={scanProgress} isSmall={pasteOpen} onPress={scanAndFill} />
        <Button
          kind="ghost"
          icon={pasteOpen ? 'chevron-up' : 'clipboard'}
          label={pasteOpen ? 'Hide text paste' : 'or paste the event text instead'}
          onPress={() => setPasteOpen(!pasteOpen)}
          style={!pasteOpen && styles.toggle}
        />
      </View>
      {pasteOpen && (
        <>
          <TextField
            hideLabel
            label="Event text"
            placeholder="Paste the flyer text, a WhatsApp blast or an Instagram caption — we'll pull out the date, time, venue, city, prices, ages, format, tickets link, contacts, load-shedding power and the good-to-know bits."
            value={pasteText}
            onChangeText={setPasteText}
            multiline
            numberOfLines={6}
          />
          <Button
            kind="soft"
            icon="zap"
            wide
            label="Auto-fill from text"
            disabled={!pasteText.trim()}
            onPress={() => {
              // The filled fields are below, where the phone's keyboard would cover them.
              Keyboard.dismiss();
              // Reached only with text other than spaces, since the button is disabled while the
              // trimmed text is empty.
              pasteAndFill();
            }}
          />
        </>
      )}
      {!!fillNotice && <FilledFieldsNotice text={fillNotice} />}
    </View>
  );
}

/**
 * Announces the result of a fill, with its leading count in green. The polite live region lets a
 * screen reader finish what it is saying first.
 */
function FilledFieldsNotice({ text }: { text: string }) {
  const colors = useColors();
  const green = colors.ink(colors.success);
  // Splits off the opening count if there is one. "Filled 5: date, city" gives "Filled 5:", whose
  // 9 characters are then sliced from the rest. Without a match exec returns null, so count
  // becomes an empty string, the whole text keeps the normal colour and the icon is muted. A
  // change to the wording of the notice has to be matched here.
  const [count = ''] = /^Filled \d+:/.exec(text) ?? [];
  return (
    <View role="status" aria-live="polite" style={styles.notice}>
      <Icon name="check-circle" size={18} color={count ? green : 'muted'} />
      <Text variant="label" style={styles.text}>
        <Text variant="label" color={green}>
          {count}
        </Text>
        {text.slice(count.length)}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { gap: SPACING.sm },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: SPACING.sm },
  toggle: { alignSelf: 'center', marginTop: SPACING.xs },
  notice: { flexDirection: 'row', gap: ROW_GAP, marginTop: SPACING.xs },
  text: { flex: 1 },
});
