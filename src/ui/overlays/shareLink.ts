import { isAbort } from '@/lib/isAbort';
import { copyText } from './copyText';
import { toast } from './toast';

interface SharedLink {
  title: string;
  url: string;
  /** English texts for what the clipboard took, and for what failed. */
  copied: string;
  failed: string;
}

/** Passes an address on: to another app, or by the clipboard. */
export async function shareLink({ title, url, copied, failed }: SharedLink): Promise<void> {
  if (!navigator.share) {
    await copyText(url, copied, failed);
    return;
  }
  try {
    await navigator.share({ title, url });
  } catch (error) {
    if (!isAbort(error)) toast.error(failed);
  }
}
