/*
 * Holds the one table that describes each kind of shared activity, pairing its `kind` value with
 * the texts and icon that stand for it. `readTogetherPlace` searches this table for the `feature`
 * parameter of an address, so a kind without an entry here reads as null there and its hub does
 * not open.
 */
import type { TogetherKind } from '@/contract/together';
import { text } from '@/i18n/text';
import { HandIcon, HeartIcon, HourglassIcon, type IconComponent } from '@/ui/icons';

export interface TogetherKindInfo {
  kind: TogetherKind;
  title: string;
  subtitle: string;
  detail: string;
  icon: IconComponent;
}

/** What people can do together in a conversation, in the order of every menu. */
export const togetherKinds: readonly TogetherKindInfo[] = [
  {
    kind: 'agreement',
    title: text('Blind agreement'),
    subtitle: text('A common yes. Private answers.'),
    detail: text(
      'Set your own limits privately. Only options that work for everyone are revealed.',
    ),
    icon: HandIcon,
  },
  {
    kind: 'memory',
    title: text('Shared memory'),
    subtitle: text('What we choose to remember.'),
    detail: text('A memory becomes shared only after both people approve it.'),
    icon: HeartIcon,
  },
  {
    kind: 'conditional',
    title: text('Conditional message'),
    subtitle: text('The right words. The right moment.'),
    detail: text('Send encrypted words now. Release the key when the condition is met.'),
    icon: HourglassIcon,
  },
];
