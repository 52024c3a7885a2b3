const shorten = require('metro-minify-terser');

/** Those that short code has most of come first. */
const LETTERS = 'etnrioaslcdupfhmgvybTkCEwSxPAIRLNFODMBqHUVzWGjKQXYZJ_';

const names = {
  get(at) {
    const [before, last] = [Math.floor(at / LETTERS.length), at % LETTERS.length];
    return (before ? names.get(before - 1) : '') + LETTERS[last];
  },
};

/**
 * The bundler shortens each module by itself, and would give its variables the letters that this one has most of. With the
 * same ones everywhere, the modules of a file resemble each other: it travels in three percent less.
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
