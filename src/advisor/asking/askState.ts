import { create } from 'zustand';
import { whenAccountLeaves } from '@/session/accounts';

interface AskState {
  isBusy: boolean;
  /** The question that has left the device, until it stands in the chat with its answer. */
  sent: string;
  /** The last question that the app has worded: sent again from the field, it still is that. */
  suggested: string;
  /** The answer so far, with the names put back. */
  streamed: string;
  /** Through `translateIfString`. */
  error: string;
  /** What the last question took along. */
  contextLine: string;
}

export const useAskState = create<AskState>()(() => ({
  isBusy: false,
  sent: '',
  suggested: '',
  streamed: '',
  error: '',
  contextLine: '',
}));

export const patchAsk = (fields: Partial<AskState>) => useAskState.setState(fields);

whenAccountLeaves(() => useAskState.setState(useAskState.getInitialState()));
