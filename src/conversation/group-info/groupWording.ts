/*
 * Holds the texts that differ between groups and channels, and picks the set for a given dialog
 * type. Callers pass the chosen entries on to `translate` or a toast when they show them.
 */
import type { DialogType } from '@/contract/dialogs';
import { text } from '@/i18n/text';

/** Whole texts for each kind: words change their form in other languages. */
const groupWording = {
  group: {
    kind: text('Group'),
    info: text('Group info'),
    members: text('Members'),
    one: '{0} Member',
    count: text('{0} Members'),
    name: text('Group name'),
    updated: text('Group updated'),
    photoUpdated: text('Group photo updated'),
    leave: text('Leave group'),
    mayLeave: text('Leave group?'),
    left: text('You left the group'),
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
    leave: text('Leave channel'),
    mayLeave: text('Leave channel?'),
    left: text('You left the channel'),
  },
};

/**
 * Everything but a channel gets the group texts, including undefined, so the modal has a title
 * while the details are still loading.
 */
export const wordingOf = (type: DialogType | undefined): GroupWording =>
  groupWording[type === 'channel' ? 'channel' : 'group'];

export type GroupWording = (typeof groupWording)[keyof typeof groupWording];
