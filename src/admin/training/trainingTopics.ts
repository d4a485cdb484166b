import type { TrainingDomain } from '@/contract/training';
import { text } from '@/i18n/text';

/** What the messages of an example may be about. */
export const trainingTopics: Readonly<Record<TrainingDomain, string>> = {
  personal: text('Personal knowledge'),
  petrochem: text('Energy & engineering'),
  treasury: text('Finance'),
  procurement: text('Purchasing'),
  legal: text('Legal'),
};
