/** Native apps include all code in one bundle. */
export {};
