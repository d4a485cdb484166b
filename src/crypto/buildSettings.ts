function isOn(value: string | undefined): boolean {
  return value === '1' || value?.toLowerCase() === 'true';
}

/** Whether a new session waits for a confirmed audit of the key directory. */
export const keyTransparencyEnforced = isOn(import.meta.env.VITE_KEY_TRANSPARENCY_ENFORCED);

/** Whether a group without a verified membership history is refused. */
export const strictGroupVerification = isOn(import.meta.env.VITE_STRICT_GROUP_VERIFICATION);
