/*
 * Checks which fill and shadow `glassStyle` picks in a dark theme, and that a light theme keeps
 * its own colours.
 */
import { GLASS, ROYAL_OBSIDIAN, THEMES } from '../../theme';
import { glassStyle } from './glassStyle';

// The shadow's opacity is 0.4 times the intensity: 1.1 gives 0.44 and 0.6 gives 0.24. The glowing
// case uses the default of 1.
test.each([
  ['strong', { intensity: 1.1 }, GLASS.fillStrong, '0px 10px 16px rgba(0,0,0,0.44)'],
  ['faint', { intensity: 0.6 }, GLASS.fillFaint, '0px 10px 16px rgba(0,0,0,0.24)'],
  ['tinted', { intensity: 0.6, tint: '#ff0000' }, 'rgba(255,0,0,0.08)', '0px 10px 16px rgba(0,0,0,0.24)'],
  ['glowing', { glow: true }, GLASS.fill, '0px 0px 20px rgba(0,242,255,0.4)'],
])('panel style: %s', (_, options, backgroundColor, boxShadow) =>
  expect(glassStyle(ROYAL_OBSIDIAN, options)).toMatchObject({ backgroundColor, boxShadow }),
);

test('uses the theme’s card colours on a light page', () => {
  const light = THEMES.male[4];
  expect(glassStyle(light, {})).toMatchObject({
    backgroundColor: light.backgroundColor,
    borderColor: light.borderColor,
    boxShadow: undefined,
  });
});
