import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { alpha, on, RADIUS, SPACING, useRoles } from '../../theme';
import { Icon } from '../../ui/Icon';
import { Text } from '../../ui/Text';
import { type BlockConfig, type BlockType, kindOf } from './blockKinds';
import { colourOr, listOf, textOf } from './config';

/** What stands in for a list that a block never had. */
const SAMPLES = {
  services: [{ name: 'VIP Ticket', price: '350', desc: 'All access' }],
  promotions: [{ title: '20% Off Drinks', value: '20%', req: '50' }],
  stats: [
    { label: 'Events', value: '0' },
    { label: 'Ravazu', value: '0' },
  ],
};

const itemsOf = (type: keyof typeof SAMPLES, config: BlockConfig, most: number) =>
  (listOf(config, 'items') ?? SAMPLES[type]).slice(0, most);

function ButtonShape({ label, color }: { label: string; color?: string }) {
  const roles = useRoles();
  const ground = color ?? roles.primary;
  return (
    <View style={[styles.button, { backgroundColor: ground }]}>
      <Text variant="label" color={on(ground)}>
        {label}
      </Text>
    </View>
  );
}

function Hero({ config }: { config: BlockConfig }) {
  return (
    <View style={styles.hero}>
      <Text variant="title">{textOf(config, 'headline') || 'Your Headline Here'}</Text>
      <View style={styles.foot}>
        <Text color="muted" style={styles.fill}>
          {textOf(config, 'tagline')}
        </Text>
        {!!textOf(config, 'cta_text') && <ButtonShape label={textOf(config, 'cta_text')} />}
      </View>
    </View>
  );
}

function CallToAction({ config }: { config: BlockConfig }) {
  const roles = useRoles();
  return (
    <View style={styles.middle}>
      <Text variant="heading" center>
        {textOf(config, 'headline') || 'Ready to join?'}
      </Text>
      <ButtonShape
        label={textOf(config, 'button_text') || 'Get Started'}
        color={colourOr(textOf(config, 'color'), roles.primary)}
      />
    </View>
  );
}

function Countdown({ config }: { config: BlockConfig }) {
  const roles = useRoles();
  return (
    <View style={styles.middle}>
      <Text color="muted" center>
        {textOf(config, 'label') || 'Event starts in'}
      </Text>
      <View aria-hidden style={styles.line}>
        {['D', 'H', 'M', 'S'].map((unit) => (
          <View key={unit} style={[styles.unit, { backgroundColor: roles.tint }]}>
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

function Services({ config }: { config: BlockConfig }) {
  const roles = useRoles();
  return (
    <View style={styles.line}>
      {itemsOf('services', config, 2).map((item, at) => (
        <View key={at} style={[styles.tile, { borderColor: alpha(roles.primary, 0.4) }]}>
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

function Promotions({ config }: { config: BlockConfig }) {
  const roles = useRoles();
  return (
    <View style={styles.list}>
      {itemsOf('promotions', config, 2).map((item, at) => (
        <View key={at} style={[styles.deal, { backgroundColor: roles.tint }]}>
          <Text variant="heading" accessibilityRole="text" color="primaryInk">
            {textOf(item, 'value')}
          </Text>
          <Text numberOfLines={2} style={styles.fill}>
            {textOf(item, 'title')}
          </Text>
          <View style={[styles.score, { backgroundColor: roles.primary }]}>
            <Icon name="zap" size={13} color="onPrimary" />
            <Text variant="label" color="onPrimary">{`${textOf(item, 'req') || 0}+`}</Text>
          </View>
        </View>
      ))}
    </View>
  );
}

const Stats = ({ config }: { config: BlockConfig }) => (
  <View style={styles.line}>
    {itemsOf('stats', config, 3).map((item, at) => (
      <View key={at} style={styles.stat}>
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

const Words = ({ config }: { config: BlockConfig }) => (
  <Text numberOfLines={3}>{textOf(config, 'content') || 'Your text content...'}</Text>
);

const PREVIEWS: Partial<Record<BlockType, (props: { config: BlockConfig }) => ReactNode>> = {
  hero: Hero,
  text: Words,
  cta: CallToAction,
  countdown: Countdown,
  services: Services,
  promotions: Promotions,
  stats: Stats,
};

/** How a block will look, or what it is for. */
export function BlockPreview({ type, config }: { type: string; config: BlockConfig }) {
  const Preview = PREVIEWS[type as BlockType];
  return Preview ? (
    <Preview config={config} />
  ) : (
    <Text variant="caption">{kindOf(type)?.desc ?? 'Block preview'}</Text>
  );
}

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
