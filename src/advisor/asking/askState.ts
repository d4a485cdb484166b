import { create } from 'zustand';
import { whenAccountLeaves } from '@/session/accounts';

interface AskState {
  /** What stands in the message field. */
  draft: string;
  isBusy: boolean;
  /** The question that has left the device, until it stands in the chat with its answer. */
  sent: string;
  /** The answer so far, with the names put back. */
  streamed: string;
  /** Through `translateIfString`. */
  error: string;
  /** What the last question took along. */
  contextLine: string;
}

export const useAskState = create<AskState>()(() => ({
  draft: '',
  isBusy: false,
  sent: '',
  streamed: '',
  error: '',
  contextLine: '',
}));

export const patchAsk = (fields: Partial<AskState>) => useAskState.setState(fields);

// What was typed waits while somebody looks at their messages, but not for the next account.
whenAccountLeaves(() => useAskState.setState(useAskState.getInitialState()));
