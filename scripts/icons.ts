import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import subsetFont from 'subset-font';

/**
 * Reduces the icon fonts to the icons that the sources use. Icons missing here load the whole font, so run
 * this after adding many.
 *
 * Any quoted word counts as an icon name. A file that uses Material icons must contain the word "material".
 */
const root = join(__dirname, '..');
const whole = join(root, 'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons');
const ICON_SETS = [
  { name: 'line-icons', set: 'Feather', from: /./ },
  { name: 'material-icons', set: 'MaterialCommunityIcons', from: /material/i },
];

function* readSources(folder: string): Generator<string> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* readSources(path);
    else if (/\.tsx?$/.test(entry.name) && !/\.test\./.test(entry.name)) yield readFileSync(path, 'utf8');
  }
}

async function createIconSubset({ name, set, from }: (typeof ICON_SETS)[number], texts: string[]) {
  const iconNames = new Set(
    texts
      .filter((text) => from.test(text))
      .flatMap((text) => [...text.matchAll(/['"]([a-z][a-z0-9-]*)['"]/g)].map(([, text]) => text)),
  );
  const glyphs: Record<string, number> = JSON.parse(
    readFileSync(join(whole, `glyphmaps/${set}.json`), 'utf8'),
  );
  const usedGlyphs = Object.keys(glyphs)
    .filter((glyph) => iconNames.has(glyph))
    .sort();
  const font = await subsetFont(
    readFileSync(join(whole, `Fonts/${set}.ttf`)),
    usedGlyphs.map((glyph) => String.fromCodePoint(glyphs[glyph])).join(''),
    { targetFormat: 'truetype' },
  );
  writeFileSync(join(root, `assets/${name}.ttf`), font);
  writeFileSync(
    join(root, `assets/${name}.json`),
    `${JSON.stringify(Object.fromEntries(usedGlyphs.map((glyph) => [glyph, glyphs[glyph]])))}\n`,
  );
  console.log(`${name}: ${usedGlyphs.length} icons, ${Math.round(font.length / 1024)} kB`);
}

async function main() {
  const texts = [...readSources(join(root, 'src'))];
  for (const set of ICON_SETS) await createIconSubset(set, texts);
}

void main();
