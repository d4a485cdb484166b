import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { translate } from '@/i18n/translate';
import { cutText } from '@/lib/texts';
import { stepSummary } from './stepSummary';

const LONGEST_SUMMARY = 40;

/**
 * What the steps are called where one of them is chosen, by id. New steps of one type have the same title, so these say
 * what they do as well.
 */
export function stepNames({ nodes }: WorkflowDefinition): Map<string, string> {
  const titles = nodes.map(({ title }) => translate(title));
  return new Map(
    nodes.map((step, place) => {
      const title = titles[place] ?? '';
      if (titles.indexOf(title) === titles.lastIndexOf(title)) return [step.id, title];
      const summary = cutText(stepSummary(step), LONGEST_SUMMARY);
      return [step.id, `${title} · \u2068${summary}\u2069`];
    }),
  );
}
