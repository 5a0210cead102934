/** How the platform writes a local time, as a pattern of the date library. People are shown the same form. */
export const DATE_TIME = "YYYY-MM-DD HH:mm:ss";
