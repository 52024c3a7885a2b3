import { useState } from 'react';

const LARGE_TEXT = 1.3;

/** Chrome on Android has a text size of its own, which no API returns: compares two measured letters. */
function isTextLarge() {
  const widthOf = (textSizeAdjust: string) => {
    const letter = document.createElement('span');
    letter.textContent = 'M';
    letter.style.cssText = `position:absolute;visibility:hidden;font-size:100px;-webkit-text-size-adjust:${textSizeAdjust};text-size-adjust:${textSizeAdjust}`;
    document.body.append(letter);
    const { width } = letter.getBoundingClientRect();
    letter.remove();
    return width;
  };
  return widthOf('inherit') >= LARGE_TEXT * widthOf('100%');
}

export const useLargeText = () => useState(isTextLarge)[0];
