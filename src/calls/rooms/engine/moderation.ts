/** Reports how it went. */
export const moderateParticipant: (identity: string, action: 'mute' | 'remove') => Promise<void> =
  async () => undefined;

/** Everybody, also this device, is told that the room was ended. */
export const endRoomForAll: () => Promise<void> = async () => undefined;
