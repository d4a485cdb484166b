import { type Api, answer, requireUserId } from '../http.ts';
import { requireDialogCall } from './dialogs/dialogCalls.ts';

/**
 * What the app asks at start or when a conversation opens, of areas in which nothing can be made yet: there are
 * no rooms, stories, bots, wallpapers or categories. The area that brings one takes its routes over.
 */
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

  api.get('/api/wallpaper/dialog/:id', (call) => {
    requireDialogCall(call);
    return answer(call, { preset: null, imageUrl: null, settings: null });
  });

  api.get('/api/ai/categories/:id', (call) => {
    requireDialogCall(call);
    return answer(call, { categories: null });
  });
}
