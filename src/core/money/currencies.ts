export interface Currency {
  code: string;
  symbol: string;
  name: string;
  /** Puts a space between symbol and amount. */
  symbolSpace?: boolean;
}

const CURRENCY_ROWS: [code: string, symbol: string, name: string, symbolSpace: boolean, countries: string][] =
  [
    ['ZAR', 'R', 'South African Rand', true, 'ZA'],
    ['USD', '$', 'US Dollar', false, 'US'],
    ['EUR', '€', 'Euro', false, 'DE FR ES IT PT NL BE IE AT FI GR LU'],
    ['GBP', '£', 'British Pound', false, 'GB'],
    ['NGN', '₦', 'Nigerian Naira', false, 'NG'],
    ['KES', 'KSh', 'Kenyan Shilling', true, 'KE'],
    ['GHS', 'GH₵', 'Ghanaian Cedi', true, 'GH'],
    ['EGP', 'E£', 'Egyptian Pound', true, 'EG'],
    ['TZS', 'TSh', 'Tanzanian Shilling', true, 'TZ'],
    ['UGX', 'USh', 'Ugandan Shilling', true, 'UG'],
    ['ZMW', 'ZK', 'Zambian Kwacha', true, 'ZM'],
    ['BWP', 'P', 'Botswana Pula', true, 'BW'],
    ['NAD', 'N$', 'Namibian Dollar', true, 'NA'],
    ['MAD', 'DH', 'Moroccan Dirham', true, 'MA'],
    ['XOF', 'CFA', 'West African CFA', true, 'SN CI ML BF BJ TG NE'],
    ['XAF', 'FCFA', 'Central African CFA', true, 'CM GA CG TD CF'],
    ['INR', '₹', 'Indian Rupee', false, 'IN'],
    ['AUD', 'A$', 'Australian Dollar', false, 'AU'],
    ['CAD', 'C$', 'Canadian Dollar', false, 'CA'],
    ['AED', 'AED', 'UAE Dirham', true, 'AE'],
    ['BRL', 'R$', 'Brazilian Real', true, 'BR'],
  ];

/** In the order of the currency picker. */
export const CURRENCIES: Record<string, Currency> = Object.fromEntries(
  CURRENCY_ROWS.map(([code, symbol, name, symbolSpace]) => [code, { code, symbol, name, symbolSpace }]),
);

/** The currency of every stored amount. */
export const DEFAULT_CURRENCY = CURRENCIES.ZAR;

const BY_COUNTRY: Record<string, Currency> = Object.fromEntries(
  CURRENCY_ROWS.flatMap(([code, , , , countries]) =>
    countries.split(' ').map((country) => [country, CURRENCIES[code]]),
  ),
);

export const currencyForCountry = (countryCode: string | null | undefined) =>
  BY_COUNTRY[(countryCode ?? '').toUpperCase()] ?? DEFAULT_CURRENCY;
