/*
 * Supplies the picker with the built-in expressions and the device's own saved ones. Saved art
 * gets an object URL, which must be released by hand: `shown` tracks the items whose URLs are
 * live, while `own` drives the drawing. `refresh` is to be called again after the saved packs
 * change.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { buildExpressionCatalog } from '@/expressions/catalogue/builtInExpressions';
import {
  type ExpressionItem,
  extensionForMime,
  type SavedExpression,
} from '@/expressions/catalogue/expressionItem';
import { listSavedExpressions } from '@/expressions/library/savedExpressions';
import { toast } from '@/ui/overlays/toast';

function toItem(saved: SavedExpression): ExpressionItem {
  return {
    key: saved.id,
    name: saved.name,
    kind: saved.kind,
    gift: saved.kind === 'gift',
    gif: saved.kind === 'gif',
    animated: saved.animated,
    url: URL.createObjectURL(saved.blob),
    mimeType: saved.mimeType,
    fileName: `expression.${extensionForMime(saved.mimeType)}`,
    saved,
  };
}

function release(items: readonly ExpressionItem[]): void {
  for (const { url } of items) URL.revokeObjectURL(url);
}

/** Everything that the picker offers. The art of the device's own items has its addresses as long as it is open. */
export function useExpressionItems() {
  // Passed uncalled, so that React builds the catalog only on the first render.
  const [builtIn] = useState(buildExpressionCatalog);
  const [own, setOwn] = useState<readonly ExpressionItem[]>([]);
  const shown = useRef<readonly ExpressionItem[]>([]);
  const isClosed = useRef(false);

  const refresh = useCallback(async () => {
    try {
      const saved = await listSavedExpressions();
      // The picker may close during the load; URLs made after that would never be released.
      if (isClosed.current) return;
      release(shown.current);
      shown.current = saved.map(toItem);
      setOwn(shown.current);
    } catch {
      if (!isClosed.current) toast.error('Could not load your expression packs');
    }
  }, []);

  useEffect(() => {
    // Effects can run again after a cleanup, as in React's strict mode, so the flag must be reset.
    isClosed.current = false;
    refresh();
    return () => {
      isClosed.current = true;
      release(shown.current);
      shown.current = [];
    };
  }, [refresh]);

  return { builtIn, own, refresh };
}
