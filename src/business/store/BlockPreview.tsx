/*
 * Draws a small still picture of a page block from its type and config. `BlockPreview` looks the
 * type up in `PREVIEWS` and renders the component found there, or a line of description if there
 * is none. The components read their texts with `textOf` and fill gaps with sample wording, so a
 * new block does not look blank. List blocks get their rows from `previewItemsOf`, which limits
 * how many are shown.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, on, RADIUS, SPACING, useColors } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { colorOrDefault, listInConfig, textOf } from './blockConfig';
import { type BlockConfig, type BlockType, findBlockType } from './blockTypes';

/** Sample items for blocks whose list was never edited. */
const SAMPLE_ITEMS = {
  services: [{ name: 'VIP Ticket', price: '350', desc: 'All access' }],
  promotions: [{ title: '20% Off Drinks', value: '20%', req: '50' }],
  stats: [
    { label: 'Events', value: '0' },
    { label: 'Ravazu', value: '0' },
  ],
};

/**
 * The samples replace a list that is missing, not one that is empty: `??` lets `[]` through, so a
 * user who removed all entries sees none. With five services and a limit of 2, the first two are
 * shown.
 */
const previewItemsOf = (type: keyof typeof SAMPLE_ITEMS, config: BlockConfig, maxItems: number) =>
  (listInConfig(config, 'items') ?? SAMPLE_ITEMS[type]).slice(0, maxItems);

/**
 * Only a picture of a button: it is a plain view without a press handler.
 */
function ButtonPreview({ label, color }: { label: string; color?: string }) {
  const colors = useColors();
  // The label colour is derived from this background through `on`, so a custom colour changes both
  // together.
  const background = color ?? colors.primary;
  return (
    <View style={[styles.button, { backgroundColor: background }]}>
      <Text variant="label" color={on(background)}>
        {label}
      </Text>
    </View>
  );
}

/**
 * A cleared headline falls back to the sample text because `||` also replaces an empty string. The
 * tagline has no sample, and the button appears only when it has a text.
 */
function HeroPreview({ config }: { config: BlockConfig }) {
  // The tagline takes the free width of the lower row even when empty, which keeps the button at
  // the far end.
  return (
    <View style={styles.hero}>
      <Text variant="title">{textOf(config, 'headline') || 'Your Headline Here'}</Text>
      <View style={styles.foot}>
        <Text color="muted" style={styles.fill}>
          {textOf(config, 'tagline')}
        </Text>
        {!!textOf(config, 'cta_text') && <ButtonPreview label={textOf(config, 'cta_text')} />}
      </View>
    </View>
  );
}

/**
 * Unlike the hero, this block always shows its button, since the button is its purpose; an empty
 * label becomes "Get Started". The theme's primary colour is the default passed to
 * `colorOrDefault`.
 */
function CallToActionPreview({ config }: { config: BlockConfig }) {
  const colors = useColors();
  return (
    <View style={styles.middle}>
      <Text variant="heading" center>
        {textOf(config, 'headline') || 'Ready to join?'}
      </Text>
      <ButtonPreview
        label={textOf(config, 'button_text') || 'Get Started'}
        color={colorOrDefault(textOf(config, 'color'), colors.primary)}
      />
    </View>
  );
}

/**
 * The digits are a fixed "00" for each unit and do not follow the block's date, so no timer is
 * needed. They are hidden from screen readers, which leaves the label as the part that is read.
 */
function CountdownPreview({ config }: { config: BlockConfig }) {
  const colors = useColors();
  return (
    <View style={styles.middle}>
      <Text color="muted" center>
        {textOf(config, 'label') || 'Event starts in'}
      </Text>
      <View aria-hidden style={styles.line}>
        {['D', 'H', 'M', 'S'].map((unit) => (
          <View key={unit} style={[styles.unit, { backgroundColor: colors.tint }]}>
            <Text variant="number" color="primaryInk">
              00
            </Text>
            <Text variant="small">{unit}</Text>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * The currency belongs to the block and the price to each item. The sample item without a currency
 * set reads "R350". Prices shrink to stay on one line, and the text role keeps these large figures
 * from being announced as headings.
 */
function ServicesPreview({ config }: { config: BlockConfig }) {
  const colors = useColors();
  return (
    <View style={styles.line}>
      {previewItemsOf('services', config, 2).map((item, index) => (
        <View key={index} style={[styles.tile, { borderColor: alpha(colors.primary, 0.4) }]}>
          <Text
            variant="title"
            accessibilityRole="text"
            color="primaryInk"
            numberOfLines={1}
            adjustsFontSizeToFit
          >
            {(textOf(config, 'currency') || 'R') + textOf(item, 'price')}
          </Text>
          <Text variant="caption" color="text" numberOfLines={2}>
            {textOf(item, 'name')}
          </Text>
        </View>
      ))}
    </View>
  );
}

/**
 * The number in the badge is the item's `req` followed by a plus: the sample shows "50+", and an
 * item without a value shows "0+".
 */
function PromotionsPreview({ config }: { config: BlockConfig }) {
  const colors = useColors();
  return (
    <View style={styles.list}>
      {previewItemsOf('promotions', config, 2).map((item, index) => (
        <View key={index} style={[styles.deal, { backgroundColor: colors.tint }]}>
          <Text variant="heading" accessibilityRole="text" color="primaryInk">
            {textOf(item, 'value')}
          </Text>
          <Text numberOfLines={2} style={styles.fill}>
            {textOf(item, 'title')}
          </Text>
          <View style={[styles.score, { backgroundColor: colors.primary }]}>
            <Icon name="zap" size={13} color="onPrimary" />
            <Text variant="label" color="onPrimary">{`${textOf(item, 'req') || 0}+`}</Text>
          </View>
        </View>
      ))}
    </View>
  );
}

/**
 * Has room for three figures in a row, while the samples fill two. Each cell takes an equal share
 * of the width, and a long value shrinks to fit its cell.
 */
const StatsPreview = ({ config }: { config: BlockConfig }) => (
  <View style={styles.line}>
    {previewItemsOf('stats', config, 3).map((item, index) => (
      <View key={index} style={styles.stat}>
        <Text
          variant="title"
          accessibilityRole="text"
          color="primaryInk"
          numberOfLines={1}
          adjustsFontSizeToFit
        >
          {textOf(item, 'value')}
        </Text>
        <Text variant="caption" numberOfLines={1}>
          {textOf(item, 'label')}
        </Text>
      </View>
    ))}
  </View>
);

/**
 * Cuts long content after three lines so that the preview stays short.
 */
const TextPreview = ({ config }: { config: BlockConfig }) => (
  <Text numberOfLines={3}>{textOf(config, 'content') || 'Your text content...'}</Text>
);

/**
 * Partial on purpose of the lookup below: a block type without an entry here is shown by its
 * description. A new component needs just the `config` prop to be added.
 */
const PREVIEWS: Partial<Record<BlockType, (props: { config: BlockConfig }) => ReactNode>> = {
  hero: HeroPreview,
  text: TextPreview,
  cta: CallToActionPreview,
  countdown: CountdownPreview,
  services: ServicesPreview,
  promotions: PromotionsPreview,
  stats: StatsPreview,
};

/** Preview of a block, or a description of its purpose. */
export function BlockPreview({ type, config }: { type: string; config: BlockConfig }) {
  // `type` arrives as any string, and the cast only satisfies the index type without checking
  // anything. An unlisted type gives undefined and leads to the description, or to "Block preview"
  // if the type is not known at all.
  const Preview = PREVIEWS[type as BlockType];
  return Preview ? (
    <Preview config={config} />
  ) : (
    <Text variant="caption">{findBlockType(type)?.desc ?? 'Block preview'}</Text>
  );
}

/**
 * `fill`, `tile` and `stat` combine `flex: 1` with `minWidth: 0`, so long texts wrap or shrink
 * within their share instead of pushing their neighbours out of the row.
 */
const styles = StyleSheet.create({
  hero: { gap: SPACING.sm },
  foot: { flexDirection: 'row', alignItems: 'center', gap: SPACING.md },
  fill: { flex: 1, minWidth: 0 },
  button: { borderRadius: 18, paddingHorizontal: 16, paddingVertical: 10 },
  middle: { alignItems: 'center', gap: SPACING.sm },
  line: { flexDirection: 'row', gap: SPACING.sm },
  unit: { width: 48, alignItems: 'center', borderRadius: RADIUS.badge, paddingVertical: 6 },
  tile: { flex: 1, minWidth: 0, borderWidth: 1, borderRadius: RADIUS.input, padding: SPACING.md, gap: 2 },
  list: { gap: SPACING.sm },
  deal: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACING.sm,
    borderRadius: RADIUS.input,
    padding: 10,
    paddingLeft: SPACING.md,
  },
  score: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    borderRadius: 14,
    paddingHorizontal: 10,
    paddingVertical: 6,
  },
  stat: { flex: 1, minWidth: 0 },
});
