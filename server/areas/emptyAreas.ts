import { type Api, answer, requireUserId } from '../http.ts';
import { requireDialogCall } from './dialogs/dialogCalls.ts';

/** What the app asks of calls in rooms when it starts or opens a conversation: there are none yet. */
export function addEmptyAreas(api: Api): void {
  api.get('/api/rooms/active', (call) => {
    requireUserId(call);
    return answer(call, { rooms: [] });
  });

  api.get('/api/rooms/:id', (call) => {
    const { dialog } = requireDialogCall(call);
    return answer(call, {
      dialogId: dialog.id,
      active: false,
      participantCount: 0,
      participants: [],
      startedAt: null,
    });
  });
}
