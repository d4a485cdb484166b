/*
 * Shows one memory as a list row, or nothing when a question is asked that the memory does not
 * answer. Each row opens its own item and judges itself.
 */
import type { TogetherItem } from '@/contract/together';
import { translate } from '@/i18n/translate';
import { useTogetherOpened } from '@/tools/together/sealing/openedItem';
import { HeartIcon } from '@/ui/icons';
import { rankMemoriesByQuestion } from './rankMemories';

function describeApproval({ status }: TogetherItem): string {
  // Any status other than these two reads as waiting.
  if (status === 'approved') return translate('Approved by both people');
  if (status === 'removal_requested') return translate('Removal requested');
  return translate('Waiting for approval');
}

interface SharedMemoryRowProps {
  item: TogetherItem;
  /** While there is one, only memories that answer it are shown. */
  question: string;
  onOpen: () => void;
}

export function SharedMemoryRow({ item, question, onOpen }: SharedMemoryRowProps) {
  const { data: opened } = useTogetherOpened(item);
  // Stays below the hook, because React needs the same hooks on each render.
  if (question !== '') {
    // Ranking a single row serves as a yes or no. A row not opened yet cannot match and stays
    // hidden; a question of spaces matches each opened one.
    const isAnswer = opened && rankMemoriesByQuestion([opened], question).length > 0;
    if (item.status !== 'approved' || !isAnswer) return null;
  }
  return (
    <button type="button" className="list-row together-row" onClick={onOpen}>
      <span className="together-sign">
        <HeartIcon size={18} />
      </span>
      <span className="together-row-text">
        <b dir="auto">{opened?.title ?? translate('Encrypted shared memory')}</b>
        <small>{describeApproval(item)}</small>
        {question !== '' && <span dir="auto">{opened?.text}</span>}
      </span>
    </button>
  );
}
