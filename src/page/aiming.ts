/** As long after the last movement of a pointer, somebody may be about to press: news wait, and move nothing. */
export const AIMING_MS = 1000;
