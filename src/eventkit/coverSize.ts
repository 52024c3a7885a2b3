/** Of its size: the mean width of a capital in the heaviest weight, and the height of a line. */
const LETTER = 0.72;
const LINE = 1.06;
/** What lies on a cover's upper and lower edge. */
const EDGES = 76;
const MARGIN = 32;
const SMALLEST = 14;
const LONG = 24;

export const lineHeightOf = (size: number) => Math.round(size * LINE);

function lineCount(words: string[], letters: number) {
  let lines = 1;
  let left = letters;
  for (const { length } of words) {
    if (length > left && left < letters) {
      lines++;
      left = letters;
    }
    left -= length + 1;
  }
  return lines;
}

/** How large a name can be written on a cover without cutting a word or hiding under its labels. */
export function coverSize(title: string, width: number, height: number) {
  const words = title.split(/\s+/);
  const longest = Math.max(...words.map(({ length }) => length));
  const room = Math.max(0, width - MARGIN);
  const fits = (size: number) => {
    const letters = Math.floor(room / (size * LETTER));
    return longest <= letters && lineCount(words, letters) * lineHeightOf(size) <= height - EDGES;
  };
  let size = Math.round(width / (title.length > LONG ? 9.5 : 7));
  while (size > SMALLEST && !fits(size)) size--;
  return size;
}
