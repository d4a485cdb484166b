import { useCallback, useState } from 'react';

/** For what loads when it is first opened, and keeps what it holds while it is closed. */
export function useSheet() {
  const [state, setState] = useState<'new' | 'open' | 'closed'>('new');
  return {
    wasOpened: state !== 'new',
    isOpen: state === 'open',
    open: useCallback(() => setState('open'), []),
    close: useCallback(() => setState('closed'), []),
  };
}
