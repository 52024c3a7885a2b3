/**
 * How a list tells its rows apart. One that loses rows while its tab or page rests asks again for those that it had
 * drawn: left without an answer, all of it would fail when somebody comes back.
 */
export const listRowKeys = <T>(keyOf: (row: T) => string, typeOf: (row: T) => string = () => 'row') => ({
  keyExtractor: (row: T | undefined, index: number) => (row ? keyOf(row) : `gone ${index}`),
  getItemType: (row: T | undefined) => (row ? typeOf(row) : 'gone'),
});
