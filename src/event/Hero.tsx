/*
 * Draws an event's picture area with its close and share buttons and a category label. A valid
 * match card takes precedence and shows the two teams; otherwise the media viewer shows the
 * event's pictures. The covered height alone tells whether the page overlaps the picture or stands
 * beside it, and it sets the insets, the label position and the rounded corners.
 */
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { getCategoryColor, getCategoryLabel } from '../eventkit/categories';
import { eventMedia } from '../eventkit/eventMedia';
import { MatchVersus } from '../eventkit/matchCard/MatchVersus';
import { parseMatchCard } from '../eventkit/matchCard/parseMatchCard';
import { MediaViewer } from '../eventkit/media/MediaViewer';
import { RADIUS, SPACING } from '../theme';
import { IconButton } from '../ui/IconButton';
import { PictureLabel } from '../ui/PictureLabel';
import type { OfPage } from './useEventPage';

type HeroProps = OfPage & {
  width: number;
  height: number;
  /** How much of its foot the page covers; 0 for a picture that stands beside the text. */
  covered: number;
  onClose: () => void;
};

/** The event's pictures or its two teams, with the way out and the way to others on them. */
export function Hero({ page, width, height, covered, onClose }: HeroProps) {
  const insets = useSafeAreaInsets();
  const { event } = page;
  const match = parseMatchCard(event.match_card);
  // A picture that stands beside the text has nothing covering it and needs no room for the status
  // bar. Otherwise the inset moves the buttons down: with 47 they start at 47 plus SPACING.sm.
  const top = covered ? insets.top : 0;
  // Built once for both branches: the match card positions it itself, while the media viewer takes
  // it as topEnd.
  const share = <IconButton kind="scrim" icon="share-2" label="Share this Yolv" onPress={page.share} />;
  // The double negation turns an empty category into false. React Native would fail on a bare
  // empty string inside a View.
  const category = !!event.category && (
    <PictureLabel
      label={getCategoryLabel(event.category)}
      color={event.category_color || getCategoryColor(event.category)}
    />
  );
  // The label keeps a distance of 10 from the covered part: with 24 covered, it sits 34 above the
  // bottom edge. The close button comes last, so it lies above either kind of picture.
  return (
    <View style={[styles.hero, { width, height }, !covered && styles.beside]}>
      {match ? (
        <>
          <MatchVersus match={match} height={height} />
          <View style={[styles.end, { top: top + SPACING.sm }]}>{share}</View>
          <View style={[styles.start, { bottom: covered + 10 }]}>{category}</View>
        </>
      ) : (
        <MediaViewer
          fills
          media={eventMedia(event)}
          containerWidth={width}
          // A poster says what it is about at its top.
          contentPosition={event.poster_mode ? 'top' : undefined}
          bleeds={{ top, bottom: covered }}
          eventId={event.id}
          onAuthRequired={page.onAuthRequired}
          topEnd={share}
          bottomStart={category}
        />
      )}
      <IconButton
        kind="scrim"
        icon="x"
        label="Close event details"
        onPress={onClose}
        style={[styles.close, { top: top + SPACING.sm }]}
      />
    </View>
  );
}

/**
 * Hidden overflow is what makes the rounded corners of the beside style clip the picture.
 */
const styles = StyleSheet.create({
  hero: { overflow: 'hidden', backgroundColor: '#000000' },
  beside: { borderRadius: RADIUS.card },
  close: { position: 'absolute', left: 12 },
  end: { position: 'absolute', right: 12 },
  start: { position: 'absolute', left: 10 },
});
