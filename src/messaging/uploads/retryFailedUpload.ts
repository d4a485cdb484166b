import { text } from '@/i18n/text';
import { attempt } from '@/ui/overlays/attempt';

/** For what is on the screen before anybody has uploaded anything: the code for uploads comes when it is needed. */
export function retryFailedUpload(dialogId: number, operationId: string): Promise<boolean> {
  return attempt(text('Upload failed'), async () => {
    const { retryUpload } = await import('./uploadAttachment');
    await retryUpload(dialogId, operationId);
  });
}
