/** Width of an average capital letter in the widest system font, as a multiple of the font size. */
const CHARACTER_WIDTH = 0.77;
const WIDE_CHARACTER_WIDTH = 1.1;
const NARROW_CHARACTER_WIDTH = 0.4;
const LINE_HEIGHT_RATIO = 1.06;
/** Space for labels at the top and bottom of a cover. */
const VERTICAL_PADDING = 76;
const HORIZONTAL_PADDING = 32;
const MIN_FONT_SIZE = 14;
const LONG_TITLE_LENGTH = 24;

export const lineHeightOf = (size: number) => Math.round(size * LINE_HEIGHT_RATIO);

const wordWidthOf = (word: string) =>
  [...word.toUpperCase()].reduce(
    (width, letter) =>
      width +
      (/[MW]/.test(letter)
        ? WIDE_CHARACTER_WIDTH
        : /[IJ1]/.test(letter)
          ? NARROW_CHARACTER_WIDTH
          : CHARACTER_WIDTH),
    0,
  );

function lineCount(wordWidths: number[], lineWidth: number) {
  let count = 1;
  let left = lineWidth;
  for (const width of wordWidths) {
    if (width > left && left < lineWidth) {
      count++;
      left = lineWidth;
    }
    left -= width + NARROW_CHARACTER_WIDTH;
  }
  return count;
}

/** Returns the largest font size at which the title fits on a cover without breaking words. */
export function coverFontSize(title: string, width: number, height: number) {
  const wordWidths = title.split(/\s+/).map(wordWidthOf);
  const longest = Math.max(...wordWidths);
  const availableWidth = Math.max(0, width - HORIZONTAL_PADDING);
  const doesFit = (size: number) => {
    const lineWidth = availableWidth / size;
    return (
      longest <= lineWidth &&
      lineCount(wordWidths, lineWidth) * lineHeightOf(size) <= height - VERTICAL_PADDING
    );
  };
  let size = Math.round(width / (title.length > LONG_TITLE_LENGTH ? 9.5 : 7));
  while (size > MIN_FONT_SIZE && !doesFit(size)) size--;
  return size;
}
