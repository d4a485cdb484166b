export function haptic(pattern: number | number[]): void {
  try {
    navigator.vibrate?.(pattern);
  } catch {
    // A pulse is never worth a failure.
  }
}

export const hapticLight = () => haptic(8);
export const hapticMedium = () => haptic(28);
