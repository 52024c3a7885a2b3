import { without } from './text';

const TOWNS = [
  'johannesburg|joburg|jozi|sandton|soweto|midrand|randburg|roodepoort|pretoria|centurion|tshwane',
  'cape town|kaapstad|durban|ethekwini|umhlanga|port elizabeth|gqeberha|bloemfontein|polokwane',
  'nelspruit|mbombela|kimberley|rustenburg|east london|pietermaritzburg|stellenbosch|kempton park',
  'benoni|boksburg|germiston|vereeniging|welkom|george|knysna|ballito|edenvale|krugersdorp',
  'vanderbijlpark|newcastle|witbank|emalahleni',
].flatMap((names) => names.split('|'));
export const TOWN = `(?:${TOWNS.join('|')})`;

export const STREET = '(?:street|str|st|road|rd|avenue|ave|drive|dr|lane|blvd|boulevard|straat|weg|laan)';

/** Words of everyday speech, and a man's name, beside being towns. */
const ALSO_WORDS = ['welkom', 'george'];

/** "53 Rustenburg Road" and "St George's" may lie in any town. */
const STREET_NAMES = new RegExp(`\\b[a-z]+ ${STREET}\\b|\\bst\\.? george\\b`, 'g');

/** "eSoweto" and "Durbanville" name a town, "Sho Madjozi" doesn't. */
const CITIES = TOWNS.map((name) => ({
  name,
  named: new RegExp(`\\be?${name}(?:ville)?\\b`),
  meant: new RegExp(
    ALSO_WORDS.includes(name) ? `(?:^|\\bin |\\bte |, )${name}\\b` : `\\be?${name}(?:ville)?\\b`,
  ),
}));

/** The town that the venue names, else one that the text names. */
export function parseCity(text: string, venue = '') {
  const [place, all] = [venue, text].map((part) => without(part.toLowerCase(), STREET_NAMES));
  const { name: city } =
    CITIES.find(({ named }) => named.test(place)) ?? CITIES.find(({ meant }) => meant.test(all)) ?? {};
  if (!city) return null;
  return city === 'joburg' || city === 'jozi'
    ? 'Johannesburg'
    : city.replace(/\b[a-z]/g, (letter) => letter.toUpperCase());
}
