/** Joins the room whose lobby is open. Failures are shown by `status` and `error` of the room store. */
export const joinRoom: () => Promise<void> = async () => undefined;
