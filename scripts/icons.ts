import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import subsetFont from 'subset-font';

/**
 * Cuts the material icon font down to the icons the sources name: some hundred of seven thousand.
 * An icon that is missing here is still drawn, from the whole font, so run this when many are new.
 */
const root = join(__dirname, '..');
const whole = join(root, 'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons');

function* sources(folder: string): Generator<string> {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) yield* sources(path);
    else if (/\.tsx?$/.test(entry.name) && !/\.test\./.test(entry.name)) yield readFileSync(path, 'utf8');
  }
}

async function main() {
  const glyphs: Record<string, number> = JSON.parse(
    readFileSync(join(whole, 'glyphmaps/MaterialCommunityIcons.json'), 'utf8'),
  );
  const named = new Set<string>();
  for (const text of sources(join(root, 'src'))) {
    for (const [, word] of text.matchAll(/['"]([a-z][a-z0-9-]*)['"]/g))
      if (Object.hasOwn(glyphs, word)) named.add(word);
  }
  const kept = [...named].sort();
  const font = await subsetFont(
    readFileSync(join(whole, 'Fonts/MaterialCommunityIcons.ttf')),
    kept.map((name) => String.fromCodePoint(glyphs[name])).join(''),
    { targetFormat: 'truetype' },
  );
  writeFileSync(join(root, 'assets/material-icons.ttf'), font);
  writeFileSync(
    join(root, 'assets/material-icons.json'),
    `${JSON.stringify(Object.fromEntries(kept.map((name) => [name, glyphs[name]])))}\n`,
  );
  console.log(`${kept.length} icons, ${Math.round(font.length / 1024)} kB`);
}

void main();
