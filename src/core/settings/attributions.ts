/** The terms of the default services require these links wherever their data is shown. */
export const ATTRIBUTIONS = {
  places: { label: '© OpenStreetMap contributors', url: 'https://www.openstreetmap.org/copyright' },
  rates: { label: 'Rates By Exchange Rate API', url: 'https://www.exchangerate-api.com' },
  weather: { label: 'Weather data by MET Norway', url: 'https://www.met.no/en' },
};
