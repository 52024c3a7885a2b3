/*
 * Shows a moderator what was reported, with the reporters' words above it and ways to act on it
 * below. The content is read when the sheet mounts, by the item's type and id, and ListStates
 * decides between loading, error, empty and the content itself. An empty result is presented as a
 * case that another moderator has already decided.
 */
import { StyleSheet, View } from 'react-native';
import { useRead } from '../../data/kit/useRead';
import { type ModerationItem, readReportedContent } from '../../data/people/moderation';
import { openReport } from '../../shell/screens';
import { RADIUS, SPACING } from '../../theme';
import { Button } from '../../ui/Button';
import { ListStates } from '../../ui/ListStates';
import { InlinePlayer } from '../../ui/media/InlinePlayer';
import { Picture } from '../../ui/media/Picture';
import { Sheet } from '../../ui/overlay/Sheet';
import { Text } from '../../ui/Text';
import { quoteReports } from './ModerationCard';

interface Props {
  /**
   * Reasons and details come from here and show at once; only the content has to be read.
   */
  item: ModerationItem;
  onClose: () => void;
  /** Opens the content's own page, if it has one. */
  onVisit?: () => void;
}

/** Snapshot of the reported content, taken when it was reported. */
export function ReportedContentSheet({ item, onClose, onVisit }: Props) {
  // Type and id together name the read, so a photo and an event with the same id are kept apart.
  const { state, value, reload } = useRead(`${item.type} ${item.id}`, () =>
    readReportedContent(item.type, item.id),
  );
  // The title is the type with a capital, 'photo' becoming 'Photo', so the type must not be empty.
  // The muted sentence appears only if both words and files are missing. The button to report the
  // author is left out for a reported user and for content without an author.
  return (
    <Sheet
      title={item.type[0].toUpperCase() + item.type.slice(1)}
      caption={item.reasons ?? undefined}
      onClose={onClose}
    >
      {!!item.details && (
        <Text variant="caption" color="text" selectable style={styles.said}>
          {quoteReports(item.details)}
        </Text>
      )}
      <ListStates
        state={state}
        label="This is"
        onRetry={reload}
        empty="Another moderator has decided about it."
      >
        {value && (
          <View style={styles.content}>
            {!!value.words && <Text selectable>{value.words}</Text>}
            {!value.words && !value.files.length && <Text color="muted">It has no text and no file.</Text>}
            {value.files.map((file) => (
              <View key={file.uri} style={styles.file}>
                {file.isVideo ? (
                  <InlinePlayer source={file.uri} fit="contain" playing loop controls onLoading={() => {}} />
                ) : (
                  <Picture
                    source={{ uri: file.uri }}
                    alt="What was reported"
                    contentFit="contain"
                    style={styles.picture}
                  />
                )}
              </View>
            ))}
            {value.author && item.type !== 'user' && (
              <Button
                kind="secondary"
                icon="flag"
                label={`Report its author, @${value.author.name}`}
                onPress={() => void openReport('user', value.author!.id)}
                wide
              />
            )}
          </View>
        )}
      </ListStates>
      {onVisit && (
        <Button
          kind="secondary"
          label={`Open this ${item.type} as it is now`}
          onPress={onVisit}
          wide
          style={styles.visit}
        />
      )}
    </Sheet>
  );
}

/**
 * A file's box has a fixed height, so it does not jump when the media loads. The black ground
 * fills what 'contain' leaves free.
 */
const styles = StyleSheet.create({
  said: { marginBottom: SPACING.md },
  content: { gap: SPACING.md },
  file: { height: 420, borderRadius: RADIUS.input, overflow: 'hidden', backgroundColor: '#000000' },
  picture: { flex: 1 },
  visit: { marginTop: SPACING.md },
});
