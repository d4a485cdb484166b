import type { DialogDetail, DialogInfoChange } from '@/contract/dialogs';

/** What people can change of a group or channel, as the form has it. */
export interface GroupInfoFields {
  name: string;
  description: string;
  handle: string;
  isListed: boolean;
}

export const fieldsOf = (detail: DialogDetail): GroupInfoFields => ({
  name: detail.title ?? '',
  description: detail.description ?? '',
  handle: detail.publicUsername ?? '',
  isListed: detail.isPublic ?? false,
});

export const typedHandle = (typed: string) => typed.replace(/\W/g, '').toLowerCase();

/**
 * What a save tells the server: only what was changed here. Sent along as it was when editing began, the rest would
 * undo what another admin has changed meanwhile.
 */
export function changesOf(edited: Partial<GroupInfoFields>): DialogInfoChange {
  const { name, description, handle, isListed } = edited;
  return {
    ...(name !== undefined && { title: name.trim() }),
    ...(description !== undefined && { description: description.trim() || null }),
    ...(handle !== undefined && { publicUsername: handle.trim() || null }),
    ...(isListed !== undefined && { isPublic: isListed }),
  };
}
