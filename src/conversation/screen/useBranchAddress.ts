/*
 * Keeps the state of the branch dialog in the query of the address: opening sets two parameters,
 * closing drops both, and what is returned is read from them on each render.
 */
import { useCallback } from 'react';
import { useSearchParams } from 'react-router';
import { isPositiveId } from '@/lib/ids';
import { dropParameters } from '@/page/dropParameters';

export interface BranchAddress {
  isOpen: boolean;
  /** The message that the branch begins with. */
  messageId: number | undefined;
  openFor: (messageId: number) => void;
  close: () => void;
}

/** The dialog for a new branch is opened by the address. */
export function useBranchAddress(): BranchAddress {
  const [parameters, setParameters] = useSearchParams();
  // A missing parameter becomes 0 and a malformed one NaN, so the dialog can be open without a
  // message.
  const messageId = Number(parameters.get('branchMessage'));
  const openFor = useCallback(
    (id: number) =>
      setParameters((current) => {
        current.set('branch', '1');
        current.set('branchMessage', String(id));
        return current;
      }),
    [setParameters],
  );
  const close = () => dropParameters(setParameters, 'branch', 'branchMessage');
  return {
    isOpen: /^\d+$/.test(parameters.get('branch') ?? ''),
    messageId: isPositiveId(messageId) ? messageId : undefined,
    openFor,
    close,
  };
}
