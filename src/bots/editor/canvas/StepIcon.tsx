/*
 * Shows the icon of a step type, with the color from stepTypeOf as its data-family; it is hidden
 * from screen readers.
 */
import './stepIcon.css';
import { stepTypeOf } from '@/bots/workflow/steps';
import type { StepType } from '@/contract/botWorkflow';
import {
  AiIcon,
  BoardsIcon,
  BookmarkIcon,
  BranchIcon,
  ChatIcon,
  ClockIcon,
  CodeIcon,
  DatabaseIcon,
  GlobeIcon,
  type IconComponent,
  LinkIcon,
  QuestionIcon,
  TypeIcon,
  ZapIcon,
} from '@/ui/icons';

const icons: Readonly<Record<StepType, IconComponent>> = {
  trigger: ZapIcon,
  reply: ChatIcon,
  question: QuestionIcon,
  condition: BranchIcon,
  value: TypeIcon,
  memory: BookmarkIcon,
  delay: ClockIcon,
  ai: AiIcon,
  web: GlobeIcon,
  http: LinkIcon,
  record: DatabaseIcon,
  python: CodeIcon,
  board: BoardsIcon,
};

/** What a step does, in the color of its family. */
export function StepIcon({ type }: { type: StepType }) {
  // A type without an entry of its own gets the question icon. A plain lookup would also find
  // inherited names such as "constructor", which are no components.
  const Icon = Object.hasOwn(icons, type) ? icons[type] : QuestionIcon;
  return (
    <span className="step-icon" data-family={stepTypeOf({ type }).color} aria-hidden="true">
      <Icon size={20} />
    </span>
  );
}
