/** The recorder's value for each position of the list of platform types. */
export const platformTypeValues = [0, 1, 2, 3, 4, 5, 6, 7, 8, 54] as const;
