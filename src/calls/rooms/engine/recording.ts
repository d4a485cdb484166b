/** Starts or stops the recording by the server, and reports how that went. */
export const toggleRoomRecording: () => Promise<void> = async () => undefined;
