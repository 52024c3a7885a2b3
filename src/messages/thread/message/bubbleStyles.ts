/*
 * Holds the measurements and corner shapes shared by message bubbles and the content framed in
 * them.
 */
import { StyleSheet } from 'react-native';

/** Padding between the bubble's edge and framed content. */
export const BUBBLE_INSET = 6;
/**
 * Equals the bubble's radius of 20 minus the inset of 6, so inner and outer corners run parallel.
 */
export const BUBBLE_INNER_RADIUS = 14;
/**
 * Split in half above and below a bubble: 5 and 5 make 10 between neighbours.
 */
export const BUBBLE_GAP = 10;

export const bubbleStyles = StyleSheet.create({
  bubble: { borderRadius: 20, marginVertical: BUBBLE_GAP / 2 },
  mine: { alignSelf: 'flex-end', borderBottomRightRadius: 5 },
  theirs: { alignSelf: 'flex-start', borderBottomLeftRadius: 5 },
});
