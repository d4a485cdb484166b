import { isAbort } from '@/lib/isAbort';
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
  try {
    if (navigator.share) {
      await navigator.share({ title, url });
    } else {
      await navigator.clipboard.writeText(url);
      toast.success(copied);
    }
  } catch (error) {
    if (!isAbort(error)) toast.error(failed);
  }
}
