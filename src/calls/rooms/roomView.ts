import { type RoomFields, useRoomStore } from './roomStore';

/* What the person of this device sees of the room. Nobody else is told. */

/** Null lets go of whoever is pinned; the layout stays. */
export function pinParticipant(identity: string | null): void {
  const { patch } = useRoomStore.getState();
  patch(identity === null ? { pinned: null } : { pinned: identity, layout: 'speaker' });
}

export function setLayout(layout: RoomFields['layout']): void {
  useRoomStore.getState().patch({ layout, page: 0 });
}

export function setPage(page: number): void {
  useRoomStore.getState().patch({ page: Math.max(0, page) });
}

/** Closes the panel that is open already. */
export function setPanel(panel: RoomFields['panel']): void {
  const { panel: open, patch } = useRoomStore.getState();
  patch({ panel: open === panel ? 'none' : panel });
}

export function setLocalPreference(
  preference: Partial<Pick<RoomFields, 'mirror' | 'noiseSuppression' | 'minimized'>>,
): void {
  useRoomStore.getState().patch(preference);
}
