import { text } from '@/i18n/text';

/** Whole texts for each kind: words change their form in other languages. */
export const groupWording = {
  group: {
    kind: text('Group'),
    info: text('Group info'),
    members: text('Members'),
    one: '{0} Member',
    count: text('{0} Members'),
    name: text('Group name'),
    updated: text('Group updated'),
    photoUpdated: text('Group photo updated'),
  },
  channel: {
    kind: text('Channel'),
    info: text('Channel info'),
    members: text('Subscribers'),
    one: '{0} Subscriber',
    count: text('{0} Subscribers'),
    name: text('Channel name'),
    updated: text('Channel updated'),
    photoUpdated: text('Channel photo updated'),
  },
};
export type GroupWording = (typeof groupWording)[keyof typeof groupWording];
