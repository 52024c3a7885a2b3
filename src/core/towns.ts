/*
 * Provides a fixed list of places with coordinates, mostly in South Africa with some in
 * neighbouring countries. The places are kept as compact text in three groups, which are parsed
 * once, when the module loads. The position of a group becomes the `size` of its places, so moving
 * an entry to another group changes its rank.
 */
import type { LatLon } from './geo';

/** Cities, towns, and districts of large cities, with latitude and longitude. */
const TOWNS_BY_SIZE = [
  `Johannesburg -26.204 28.047, Cape Town -33.925 18.424, Durban -29.859 31.022, Pretoria -25.748 28.229,
  Gqeberha -33.961 25.602, Bloemfontein -29.085 26.16, East London -33.015 27.912, Polokwane -23.905 29.469,
  Mbombela -25.475 30.97, Kimberley -28.728 24.75, Mahikeng -25.865 25.644, Windhoek -22.56 17.07,
  Gaborone -24.65 25.91, Maputo -25.97 32.57, Harare -17.83 31.05, Maseru -29.31 27.48, Mbabane -26.32 31.14`,
  `Pietermaritzburg -29.601 30.379, Rustenburg -25.667 27.242, Stellenbosch -33.932 18.86, Paarl -33.734 18.962,
  George -33.964 22.459, Knysna -34.036 23.049, Mossel Bay -34.183 22.146, Hermanus -34.409 19.245,
  Worcester -33.646 19.448, Oudtshoorn -33.59 22.201, Plettenberg Bay -34.053 23.371, Jeffreys Bay -34.051 24.917,
  Makhanda -33.304 26.533, Mthatha -31.589 28.784, Komani -31.897 26.875, Graaff-Reinet -32.252 24.531,
  Upington -28.448 21.256, Springbok -29.664 17.887, Saldanha -33.011 17.944, Beaufort West -32.357 22.583,
  Welkom -27.977 26.735, Bethlehem -28.231 28.307, Kroonstad -27.65 27.235, Klerksdorp -26.852 26.667,
  Potchefstroom -26.715 27.103, Vanderbijlpark -26.711 27.838, Soweto -26.267 27.858, Midrand -25.996 28.126,
  Benoni -26.188 28.321, Emalahleni -25.872 29.255, Secunda -26.516 29.191, Ermelo -26.528 29.985,
  Hazyview -25.045 31.127, Tzaneen -23.833 30.163, Thohoyandou -22.946 30.485, Musina -22.345 30.041,
  Mokopane -24.194 29.01, Newcastle -27.758 29.932, Ladysmith -28.56 29.78, Richards Bay -28.781 32.038,
  Port Shepstone -30.741 30.455, Ballito -29.539 31.214, Vryburg -26.956 24.728, Kuruman -27.452 23.432,
  De Aar -30.65 24.013, Phalaborwa -23.943 31.141, Clarens -28.516 28.423, Bulawayo -20.15 28.58`,
  `Sandton -26.107 28.057, Rosebank -26.146 28.042, Braamfontein -26.193 28.034, Maboneng -26.204 28.059,
  Melville -26.175 28.008, Parktown -26.181 28.04, Newtown -26.204 28.033, Randburg -26.094 28.006,
  Fourways -26.018 28.01, Alexandra -26.104 28.098, Kempton Park -26.101 28.23, Germiston -26.217 28.167,
  Roodepoort -26.162 27.873, Orlando -26.246 27.925, Hillbrow -26.189 28.048, Yeoville -26.181 28.062,
  Kensington -26.194 28.102, Houghton -26.163 28.058, Parkhurst -26.14 28.018, Hatfield -25.75 28.238,
  Centurion -25.86 28.189, Mamelodi -25.72 28.396, Menlyn -25.783 28.276, Soshanguve -25.523 28.101,
  Arcadia -25.746 28.213, Woodstock -33.927 18.447, Observatory -33.938 18.47, Sea Point -33.916 18.386,
  Camps Bay -33.951 18.378, Green Point -33.905 18.408, Claremont -33.981 18.466, Khayelitsha -34.04 18.677,
  Gugulethu -33.983 18.569, Langa -33.945 18.53, Mitchells Plain -34.047 18.618, Bellville -33.9 18.629,
  Muizenberg -34.107 18.469, Hout Bay -34.043 18.361, Durbanville -33.832 18.647, Somerset West -34.076 18.844,
  Milnerton -33.871 18.497, Gardens -33.932 18.412, Umlazi -29.967 30.884, KwaMashu -29.745 30.981,
  Morningside -29.825 31.012, Glenwood -29.872 30.99, Pinetown -29.817 30.886, Westville -29.831 30.925,
  uMhlanga -29.727 31.085`,
];

/**
 * A place with its coordinates in degrees: the latitudes here are negative, south of the equator,
 * and the longitudes positive, east of Greenwich.
 */
export interface Town extends LatLon {
  /**
   * Written as in the lists, with spaces and hyphens, such as "Port Shepstone" or "Graaff-Reinet".
   */
  name: string;
  /** 0 for a city, 1 for a town, 2 for a district. */
  size: number;
}

/**
 * Keeps the order of the lists: cities, then towns, then districts. Sandton stands in the third
 * group, at index 2, and so gets size 2. The separator takes in the line break and indentation
 * after a comma, so a name must not contain a comma.
 */
export const TOWNS: Town[] = TOWNS_BY_SIZE.flatMap((group, size) =>
  group.split(/,\s*/).map((entry) => {
    // The last two numbers are the coordinates and everything before them is the name: "Sea Point
    // -33.916 18.386" gives "Sea Point", -33.916 and 18.386. An entry that does not match, such as
    // the empty one after a trailing comma, makes the destructuring throw while the module loads.
    const [, name, lat, lon] = /^(.+) (-?[\d.]+) (-?[\d.]+)$/.exec(entry.trim())!;
    return { name, size, lat: Number(lat), lon: Number(lon) };
  }),
);
