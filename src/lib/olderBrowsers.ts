/*
 * What the app uses and the oldest browsers of docs/architecture.md lack. Every page imports this first.
 */

AbortSignal.any ??= (signals) => {
  const any = new AbortController();
  for (const signal of signals) {
    const end = () => any.abort(signal.reason);
    if (signal.aborted) end();
    else signal.addEventListener('abort', end, { signal: any.signal });
  }
  return any.signal;
};

URL.parse ??= (url, base) => {
  try {
    return new URL(url, base);
  } catch {
    return null;
  }
};

URL.canParse ??= (url, base) => URL.parse(url, base) !== null;

Element.prototype.checkVisibility ??= function (this: Element, options) {
  const isHidden =
    options?.visibilityProperty === true && getComputedStyle(this).visibility !== 'visible';
  return !isHidden && this.getClientRects().length > 0;
};
