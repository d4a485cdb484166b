/** Phones show their screen to nobody by themselves. */
export const canShareScreen = () => 'getDisplayMedia' in (navigator.mediaDevices ?? {});
