/** In the lobby the preview opens anew, in a room the others hear or see the new device. */
export const selectDevice: (kind: MediaDeviceKind, deviceId: string) => Promise<void> = async () =>
  undefined;
