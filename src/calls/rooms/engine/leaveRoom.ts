/** Leaves for the ended screen. */
export const leaveRoom: () => Promise<void> = async () => undefined;

/** Leaves, if need be, and shows nothing of rooms any more. */
export const closeRoomScreen: () => void = () => undefined;
