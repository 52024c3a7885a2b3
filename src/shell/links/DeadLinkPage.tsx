/*
 * Draws a full-size page over its parent, with the text that belongs to the reason why a link has
 * no target. It keeps no state: the button only calls `onLeave`, so the parent has to remove the
 * page.
 */
import { StyleSheet, View } from 'react-native';
import { useColors } from '../../theme';
import { EmptyState } from '../../ui/EmptyState';
import type { DeadLinkReason } from './deadLink';

/**
 * Keyed by `DeadLinkReason`. A new reason needs an entry here, or `TEXTS[reason]` no longer
 * compiles.
 */
const TEXTS = {
  event: {
    icon: 'calendar',
    title: 'This event is gone',
    message: 'It was removed, or its page is closed for now.',
  },
  address: {
    icon: 'link',
    title: 'This page does not exist',
    message: 'The link may be incomplete. Ask for it again, or find the event in the feed.',
  },
};

interface Props {
  reason: DeadLinkReason;
  onLeave: () => void;
}

/** Covers the current tab after an invalid external link, until the user continues. */
export default function DeadLinkPage({ reason, onLeave }: Props) {
  const colors = useColors();
  return (
    <View role="alert" style={[StyleSheet.absoluteFill, styles.page, { backgroundColor: colors.background }]}>
      <EmptyState {...TEXTS[reason]} action={{ label: 'See what’s on', onPress: onLeave }} />
    </View>
  );
}

const styles = StyleSheet.create({ page: { justifyContent: 'center' } });
