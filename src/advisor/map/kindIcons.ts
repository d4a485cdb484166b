/*
 * Pairs each memory kind with an icon; the `Record` type makes a kind without one a compile error,
 * and several kinds share an icon.
 */
import type { MemoryNodeKind } from '@/advisor/memory/graph/nodeKinds';
import {
  BoardsIcon,
  ChatIcon,
  FileTextIcon,
  HashIcon,
  type IconComponent,
  PersonIcon,
  SuccessIcon,
} from '@/ui/icons';

export const kindIcons: Readonly<Record<MemoryNodeKind, IconComponent>> = {
  conversation: ChatIcon,
  board: BoardsIcon,
  voice: FileTextIcon,
  person: PersonIcon,
  topic: HashIcon,
  decision: SuccessIcon,
  task: SuccessIcon,
  file: FileTextIcon,
  date: FileTextIcon,
  message: ChatIcon,
};
