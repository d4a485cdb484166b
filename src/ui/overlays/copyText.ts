import { toast } from './toast';

/** Says how it went, in English texts for the notices. Gives whether the clipboard has it. */
export async function copyText(words: string, copied: string, failed: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(words);
  } catch {
    toast.error(failed);
    return false;
  }
  toast.success(copied);
  return true;
}
