/*
 * Shows a one-line credit that opens its source, with text and address both looked up in the
 * attribution table.
 */
import { Pressable, StyleSheet } from 'react-native';
import { ATTRIBUTIONS } from '../core/settings/attributions';
import { openLink } from '../core/text/links';
import { Text } from './Text';

interface DataCreditProps {
  /**
   * Limited to the table's keys, so the lookup needs no fallback.
   */
  source: keyof typeof ATTRIBUTIONS;
}

/** Names the source of third-party data, with a link. */
export function DataCredit({ source }: DataCreditProps) {
  const { label, url } = ATTRIBUTIONS[source];
  // `hitSlop` extends the touch area by 12 on each side, as the text itself is very small.
  return (
    <Pressable role="link" hitSlop={12} onPress={() => void openLink(url)} style={styles.link}>
      <Text variant="small" numberOfLines={1} style={styles.text}>
        {label}
      </Text>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  link: { alignSelf: 'flex-start' },
  text: { fontSize: 11, fontWeight: '500' },
});
