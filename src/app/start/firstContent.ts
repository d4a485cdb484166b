let note: () => void;

/** Settles once somebody who is signed in sees their conversations, or has waited for too long. */
export const firstContent = new Promise<void>((resolve) => {
  note = resolve;
});

export function noteFirstContent(): void {
  note();
}
