/**
 * Returns a list's key and type functions. FlashList may ask for rows that were removed while the list was
 * hidden, and crashes without a key.
 */
export const listRowKeys = <T>(keyOf: (row: T) => string, typeOf: (row: T) => string = () => 'row') => ({
  keyExtractor: (row: T | undefined, index: number) => (row ? keyOf(row) : `gone ${index}`),
  getItemType: (row: T | undefined) => (row ? typeOf(row) : 'gone'),
});
