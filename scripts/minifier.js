const shorten = require('metro-minify-terser');

/** The most frequent characters of minified code first. */
const LETTERS = 'etnrioaslcdupfhmgvybTkCEwSxPAIRLNFODMBqHUVzWGjKQXYZJ_';

const names = {
  get(at) {
    const [before, last] = [Math.floor(at / LETTERS.length), at % LETTERS.length];
    return (before ? names.get(before - 1) : '') + LETTERS[last];
  },
};

/**
 * Metro names variables per module, by the module's own letter frequency. With the same names everywhere,
 * modules resemble each other, and files compress 3 % better.
 */
module.exports = ({ reserved: _, config, ...module }) =>
  shorten({
    ...module,
    config: {
      ...config,
      mangle: { ...config.mangle, nth_identifier: names },
      output: { ...config.output, quote_style: 2 },
    },
  });
