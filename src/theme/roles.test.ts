import { blendOver, contrast, on, parseColor, readableColor, relativeLuminance } from './colorMath';
import { roles } from './roles';
import { findThemeById, THEMES, themeAt } from './themes';

const all = Object.values(THEMES).flat();
const GIVEN = [
  '#8b5cf6',
  '#ec4899',
  '#f97316',
  '#10b981',
  '#f59e0b',
  '#ef4444',
  '#3b82f6',
  '#ffffff',
  '#000000',
];

test.each(all.map((theme) => [theme.id, theme] as const))(
  '%s: all text colours have enough contrast',
  (_id, theme) => {
    const r = roles(theme);
    const page = [theme.background, theme.surface];
    const fields = page.map((background) => blendOver(r.fill, background));
    const tinted = page.map((background) => blendOver(r.tint, background));
    const pairs: [string, string, string][] = [
      ...[...page, ...fields].flatMap((background): [string, string, string][] => [
        ['text', r.text, background],
        ['muted', r.muted, background],
        ['accent', r.accent, background],
        ...GIVEN.map((c): [string, string, string] => [`ink ${c}`, r.ink(c), background]),
      ]),
      ...[...page, ...fields, ...tinted].map((g): [string, string, string] => [
        'primaryInk',
        r.primaryInk,
        g,
      ]),
      ...page.flatMap((background) =>
        GIVEN.map((c): [string, string, string] => [
          `softInk ${c}`,
          r.softInk(c),
          blendOver(r.soft(c), background),
        ]),
      ),
      ['onPrimary', r.onPrimary, r.primary],
      ['white on danger', '#ffffff', r.dangerSolid],
    ];
    expect(pairs.filter(([, text, background]) => contrast(text, background) < 4.5)).toEqual([]);
  },
);

test('computes colours once per theme, and again for an overlay', () => {
  expect(roles(all[0])).toBe(roles(all[0]));
  expect(roles({ ...all[0], primary: '#ff0000' }).primary).toBe('#ff0000');
});

test.each([
  ['#0af', [0, 170, 255, 1]],
  ['#00f2ff80', [0, 242, 255, 128 / 255]],
  ['rgba(255, 255, 255, 0.15)', [255, 255, 255, 0.15]],
  ['teal', [0, 0, 0, 1]],
])('parses the colour %s', (text, parts) => expect(parseColor(text)).toEqual(parts));

test('leaves readable colours unchanged', () => {
  expect(readableColor('#00f2ff', ['#0d1112'], '#ffffff')).toBe('#00f2ff');
  expect(relativeLuminance(readableColor('#0a1628', ['#0d1112'], '#ffffff'))).toBeGreaterThan(0.1);
  expect([on('#00f2ff'), on('#18181b')]).toEqual(['#000000', '#ffffff']);
});

test('finds themes by id and by index', () => {
  expect(findThemeById('kalahari')).toMatchObject({
    gender: 'non_binary',
    index: 5,
    theme: { name: 'Kalahari' },
  });
  expect([findThemeById(''), findThemeById(null), findThemeById('neon')]).toEqual([null, null, null]);
  expect([themeAt('male', 8), themeAt('toString', 0), themeAt('male', -1)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
  expect(new Set(all.map((theme) => theme.id)).size).toBe(24);
});
