import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { merge, mesh } from 'topojson-client';

/** Extracts southern Africa's land and borders for the map's background from `world-atlas`. */
const ROOT = join(__dirname, '..');
const COUNTRIES = ['South Africa', 'Lesotho', 'eSwatini', 'Namibia', 'Botswana', 'Zimbabwe', 'Mozambique'];

const world = JSON.parse(readFileSync(join(ROOT, 'node_modules/world-atlas/countries-10m.json'), 'utf8'));
const nearbyCountries = world.objects.countries.geometries.filter(
  ({ properties }: { properties: { name: string } }) => COUNTRIES.includes(properties.name),
);
const shapes = {
  land: merge(world, nearbyCountries),
  borders: mesh(
    world,
    { type: 'GeometryCollection', geometries: nearbyCountries } as never,
    (a, b) => a !== b,
  ),
};

// Round to about 100 m, the resolution of the coastline.
const text = JSON.stringify(shapes, (_, value) =>
  typeof value === 'number' ? Math.round(value * 1000) / 1000 : value,
);
writeFileSync(join(ROOT, 'assets/land.json'), `${text}\n`);
console.log(`${Math.round(text.length / 1024)} kB`);
