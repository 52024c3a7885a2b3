import { useState } from 'react';

const LARGE_FONT_SCALE = 1.3;
const CACHE_TTL_MS = 1000;

let cached = { isLarge: false, at: Number.NEGATIVE_INFINITY };

/**
 * Compares the width of two letters, because Chrome on Android has its own text size setting without an API.
 */
function measureIsTextLarge() {
  const widthOf = (textSizeAdjust: string) => {
    const letter = document.createElement('span');
    letter.textContent = 'M';
    letter.style.cssText = `position:absolute;visibility:hidden;font-size:100px;-webkit-text-size-adjust:${textSizeAdjust};text-size-adjust:${textSizeAdjust}`;
    document.body.append(letter);
    const { width } = letter.getBoundingClientRect();
    letter.remove();
    return width;
  };
  return widthOf('inherit') >= LARGE_FONT_SCALE * widthOf('100%');
}

/** Returns a cached result, because measuring forces a layout and all rows of a list need it. */
function isTextLarge() {
  const now = performance.now();
  if (now - cached.at > CACHE_TTL_MS) cached = { isLarge: measureIsTextLarge(), at: now };
  return cached.isLarge;
}

export const useIsTextLarge = () => useState(isTextLarge)[0];
