import type { BoardColor, BoardTemplate } from '@/contract/boards';
import { text } from '@/i18n/text';

interface TemplateOffer {
  id: BoardTemplate;
  name: string;
  description: string;
  /** In the list of the dialog. */
  option: string;
  /** Of its tile; a new board gets the color that is chosen for it. */
  color: BoardColor;
}

export const templateOffers: readonly TemplateOffer[] = [
  {
    id: 'simple',
    name: text('Everyday tasks'),
    description: text('To do, in progress, done.'),
    option: text('Simple board · To do → In progress → Done'),
    color: 'violet',
  },
  {
    id: 'project',
    name: text('Project workflow'),
    description: text('From first idea to delivery.'),
    option: text('Project workflow · Backlog to delivery'),
    color: 'teal',
  },
  {
    id: 'weekly',
    name: text('Weekly planner'),
    description: text('A little space for every day.'),
    option: text('Weekly planner · Monday to Friday'),
    color: 'amber',
  },
];
