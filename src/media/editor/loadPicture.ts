/*
 * Loads a URL into an image element and settles once, by load, error, abort or timeout. Running
 * out of time is reported with the same refusal as a picture that is broken.
 */
import { PrepareError } from './prepareError';

const PATIENCE = 10_000;

/** A picture as the page itself shows it, of any format that the browser knows. */
export function loadPicture(
  url: string,
  refusal: string,
  signal?: AbortSignal,
): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    // A signal that is already aborted fires no further event, so it is checked first; a throw in
    // here rejects the promise.
    signal?.throwIfAborted();
    const picture = new Image();
    const fail = () => settle(() => reject(new PrepareError(refusal, 'UNREADABLE')));
    const abort = () => settle(() => reject(signal?.reason));
    const timer = setTimeout(fail, PATIENCE);
    // Whichever outcome comes first removes the others, so no timer or listener outlives the
    // promise.
    function settle(report: () => void) {
      clearTimeout(timer);
      picture.onload = null;
      picture.onerror = null;
      signal?.removeEventListener('abort', abort);
      report();
    }
    signal?.addEventListener('abort', abort);
    picture.onload = () => settle(() => resolve(picture));
    picture.onerror = fail;
    picture.src = url;
  });
}
