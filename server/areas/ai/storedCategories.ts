/*
 * Keeps one record of sorted categories per dialog, which a caller of that dialog can read,
 * replace or delete. The dialog's own id is the key, so a second PUT overwrites the first.
 * requireDialogCall comes before each route's use of the table. The names of the person who
 * generated the record are joined in on reading. A PUT, and a DELETE that removed something,
 * announce the same news to the dialog.
 */
import type { CategoriesRecord } from '../../../src/contract/ai.ts';
import { isPositiveId } from '../../../src/lib/ids.ts';
import { type Api, answer, readBody, textField } from '../../http.ts';
import { whenDialogDeleted } from '../../rows/conversations.ts';
import { displayNameOf, personOf } from '../../rows/people.ts';
import { defineTable } from '../../tables.ts';
import { requireDialogCall } from '../dialogs/dialogCalls.ts';
import { announceDialog } from '../dialogs/dialogNews.ts';

/**
 * The two names stay out of the stored row because the GET route looks them up from generatedBy.
 */
type CategoriesRow = Omit<CategoriesRecord, 'generatedByDisplayName' | 'generatedByUsername'>;

const categoriesTable = defineTable<CategoriesRow>('categories');
const LONGEST_PAYLOAD = 500_000;

export function addStoredCategoryRoutes(api: Api): void {
  api.get('/api/ai/categories/:id', (call) => {
    const { world, dialog } = requireDialogCall(call);
    const row = world.table(categoriesTable).get(dialog.id);
    const categories: CategoriesRecord | null = row
      ? {
          ...row,
          generatedByDisplayName: displayNameOf(world, row.generatedBy),
          generatedByUsername: personOf(world, row.generatedBy).username,
        }
      : null;
    return answer(call, { categories });
  });

  api.put('/api/ai/categories/:id', async (call) => {
    const body = await readBody(call);
    const { world, userId, dialog } = requireDialogCall(call);
    // A field that is missing or null becomes null; a field with any other value must pass
    // textField.
    const optional = (name: string) =>
      body[name] === undefined || body[name] === null ? null : textField(body, name, 20_000);
    // The iv alone decides the form: without it the row is stored as unencrypted with a null
    // envelope, and an hmac or key sent along is ignored.
    const iv = optional('iv');
    world.table(categoriesTable).set(dialog.id, {
      generatedBy: userId,
      generatedAt: world.isoNow(),
      messageCount: Number(body.messageCount) || 0,
      coveredTo: isPositiveId(body.coveredTo) ? body.coveredTo : null,
      encrypted: iv !== null,
      payload: textField(body, 'payload', LONGEST_PAYLOAD),
      envelope:
        iv === null
          ? null
          : {
              iv,
              hmac: optional('hmac'),
              senderPublicKey: optional('senderPublicKey'),
              peerPublicKey: optional('peerPublicKey'),
              pqEnvelope: optional('pqEnvelope'),
            },
    });
    announceDialog(world, dialog.id, 'dialog_categories_updated');
    return answer(call, {});
  });

  api.delete('/api/ai/categories/:id', (call) => {
    const { world, dialog } = requireDialogCall(call);
    // News goes out only when the delete reports a removed row; the answer is 204 either way.
    if (world.table(categoriesTable).delete(dialog.id)) {
      announceDialog(world, dialog.id, 'dialog_categories_updated');
    }
    return call.body(null, 204);
  });
}

whenDialogDeleted((world, dialogId) => {
  world.table(categoriesTable).delete(dialogId);
});
