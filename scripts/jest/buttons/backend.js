module.exports = globalThis.lent;
