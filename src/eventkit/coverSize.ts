/** Of its size: how wide a capital is in the heaviest weight of the widest system fonts, and how high a line. */
const LETTER = 0.77;
const WIDE = 1.1;
const NARROW = 0.4;
const LINE = 1.06;
/** What lies on a cover's upper and lower edge. */
const EDGES = 76;
const MARGIN = 32;
const SMALLEST = 14;
const LONG = 24;

export const lineHeightOf = (size: number) => Math.round(size * LINE);

const widthOf = (word: string) =>
  [...word.toUpperCase()].reduce(
    (width, letter) => width + (/[MW]/.test(letter) ? WIDE : /[IJ1]/.test(letter) ? NARROW : LETTER),
    0,
  );

function lineCount(words: number[], room: number) {
  let lines = 1;
  let left = room;
  for (const width of words) {
    if (width > left && left < room) {
      lines++;
      left = room;
    }
    left -= width + NARROW;
  }
  return lines;
}

/** How large a name can be written on a cover without cutting a word or hiding under its labels. */
export function coverSize(title: string, width: number, height: number) {
  const words = title.split(/\s+/).map(widthOf);
  const longest = Math.max(...words);
  const room = Math.max(0, width - MARGIN);
  const fits = (size: number) => {
    const line = room / size;
    return longest <= line && lineCount(words, line) * lineHeightOf(size) <= height - EDGES;
  };
  let size = Math.round(width / (title.length > LONG ? 9.5 : 7));
  while (size > SMALLEST && !fits(size)) size--;
  return size;
}
