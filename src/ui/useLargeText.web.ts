import { useState } from 'react';

const LARGE_TEXT = 1.3;
const CACHE_MS = 1000;

let cached = { isLarge: false, at: Number.NEGATIVE_INFINITY };

/** Chrome on Android has a text size of its own, which no API returns: compares two measured letters. */
function measure() {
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

/** Measuring forces a layout: the rows of a list share one. */
function isTextLarge() {
  const now = performance.now();
  if (now - cached.at > CACHE_MS) cached = { isLarge: measure(), at: now };
  return cached.isLarge;
}

export const useLargeText = () => useState(isTextLarge)[0];
