import { toast } from '@/ui/overlays/toast';
import { isValidTopicLabel, MOST_TOPICS } from './exploreConsent';

/** The interests with one that was typed. Null, with a notice that says why, when it cannot be added. */
export function withInterest(selection: readonly string[], typed: string): string[] | null {
  // Topics travel in a list that commas divide.
  const topic = typed.trim().replaceAll(',', ' ');
  if (!isValidTopicLabel(topic)) {
    toast.error('Invalid interest name', 'Please enter a shorter name without special symbols.');
    return null;
  }
  if (selection.includes(topic)) return [...selection];
  if (selection.length < MOST_TOPICS) return [...selection, topic];
  toast.error('Maximum 12 interests');
  return null;
}
