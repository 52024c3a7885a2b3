/** Phones have all their code from the start. */
export {};
