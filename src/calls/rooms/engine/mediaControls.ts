/* In the lobby, `toggleMic` and `toggleCam` choose what is on when one joins. They report their own failures. */

export const toggleMic: () => Promise<void> = async () => undefined;

export const toggleCam: () => Promise<void> = async () => undefined;

export const toggleScreenShare: () => Promise<void> = async () => undefined;
