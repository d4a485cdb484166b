import { type IdMap, withId, withoutId } from '@/lib/idMap';
import type { SharedChoices } from '@/preferences/chatPrefsStore';

function idsWithOwn(theirs: IdMap, heard: IdMap, own: IdMap): IdMap {
  const changed = Object.keys({ ...heard, ...own })
    .map(Number)
    .filter((id) => heard[id] !== own[id]);
  return changed.reduce((ids, id) => (own[id] ? withId(ids, id) : withoutId(ids, id)), theirs);
}

/**
 * What the server has, with what this device has changed since it `heard` of it. Of the conversations, each one counts
 * by itself: two devices may mute different ones.
 */
export function withOwnChanges(
  theirs: SharedChoices,
  heard: SharedChoices,
  own: SharedChoices,
): SharedChoices {
  return {
    muted: idsWithOwn(theirs.muted, heard.muted, own.muted),
    archived: idsWithOwn(theirs.archived, heard.archived, own.archived),
    dndUntil: own.dndUntil === heard.dndUntil ? theirs.dndUntil : own.dndUntil,
    notifPreviews:
      own.notifPreviews === heard.notifPreviews ? theirs.notifPreviews : own.notifPreviews,
  };
}
