import { lazy } from 'react';
import { needPersianPart } from '@/i18n/translate';
import { loadPatiently } from '@/ui/controls/loadPatiently';
import { toast } from './toast';

const tell = () =>
  toast.error('This page could not be loaded', 'Check your connection and try again.');

/**
 * A part of a screen whose code is fetched when it is first shown. Without a connection it comes later, and the screen
 * around it stays: `lazy` alone would put an error in the place of a whole conversation. Right after a start, the Persian
 * texts of such parts are still on their way.
 */
export const lazyPart: typeof lazy = (load) =>
  lazy(async () => {
    const texts = needPersianPart('screens');
    const part = await loadPatiently(load, tell);
    await texts;
    return part;
  });
