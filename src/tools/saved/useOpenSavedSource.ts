import { useNavigate } from 'react-router';
import type { SavedEntry } from './savedEntry';

/** Leads to the message that an entry was saved from. */
export function useOpenSavedSource() {
  const navigate = useNavigate();
  return ({ sourceDialogId, sourceMessageId }: SavedEntry) =>
    void navigate(`/chat/${sourceDialogId}?message=${sourceMessageId}`);
}
