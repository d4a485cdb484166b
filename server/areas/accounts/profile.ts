/*
 * Serves and changes what an account shows of itself: names, personal details, colour and
 * pictures. Names and the avatar's address live in the user row, the rest in a profile row that
 * exists only after a first change. The owner reads both unfiltered, while other viewers get a
 * version cut down by the owner's privacy settings. Each change is stored first and then announced
 * to the user and the people around.
 */
import type { Profile, UserProfile } from '../../../src/contract/users.ts';
import { MAX_FACE_PIXELS } from '../../../src/lib/pictureSize.ts';
import { deleteFile, keepFile, readPicture, refuseLargePicture, sendFile } from '../../files.ts';
import {
  type Api,
  answer,
  type Call,
  idParam,
  Refusal,
  readBody,
  requireUserId,
  type Sent,
} from '../../http.ts';
import { addUserChange } from '../../journal.ts';
import { contactAlias } from '../../rows/contacts.ts';
import { peopleAround } from '../../rows/conversations.ts';
import { avatarFor, maySee, presenceFor } from '../../rows/privacy.ts';
import {
  findUser,
  requireUser,
  type UserRow,
  updateUser,
  whenAccountDeleted,
} from '../../rows/users.ts';
import { defineTable } from '../../tables.ts';
import type { World } from '../../world.ts';

/** The longest text of each field that others see as a personal detail. */
const details = {
  bio: 2000,
  statusMessage: 200,
  pronouns: 100,
  location: 200,
  website: 500,
  birthday: 100,
} as const;
/**
 * Built from the keys of the limits, so a detail added there must also be given in noDetails
 * before this compiles.
 */
type Details = Record<keyof typeof details, string | null>;

interface ProfileRow extends Details {
  bannerUrl: string | null;
  accentColor: string | null;
}

/**
 * Serves twice: as the start of an empty profile and as the mask that profileFor lays over details
 * a viewer may not see.
 */
const noDetails: Details = {
  bio: null,
  statusMessage: null,
  pronouns: null,
  location: null,
  website: null,
  birthday: null,
};
const emptyProfile: ProfileRow = { ...noDetails, bannerUrl: null, accentColor: null };

const profilesTable = defineTable<ProfileRow>('profiles');

/**
 * Without a stored row this returns the one shared empty profile, so callers must copy it before
 * changing a field.
 */
function profileRow(world: World, userId: number): ProfileRow {
  return world.table(profilesTable).get(userId) ?? emptyProfile;
}

export function ownProfile(world: World, user: UserRow): Profile {
  const { username, displayName, avatarUrl } = user;
  return { username, displayName, avatarUrl, ...profileRow(world, user.id) };
}

/**
 * The order of the spreads matters: the stored profile comes first, then the nulls that hide it,
 * then the two pictures decided on their own. The single permission for bio covers all six
 * details.
 */
function profileFor(world: World, user: UserRow, viewerId: number): UserProfile {
  const profile = profileRow(world, user.id);
  const { isOnline, lastSeenAt } = presenceFor(world, user, viewerId);
  return {
    id: user.id,
    username: user.username,
    displayName: user.displayName,
    contactName: contactAlias(world, viewerId, user.id) ?? null,
    platformRole: user.platformRole,
    createdAt: user.createdAt,
    isOnline,
    lastSeenAt,
    ...profile,
    ...(maySee(world, user.id, viewerId, 'bio') ? {} : noDetails),
    avatarUrl: avatarFor(world, user, viewerId),
    bannerUrl: maySee(world, user.id, viewerId, 'profilePhoto') ? profile.bannerUrl : null,
  };
}

/**
 * The user is in the list too, so that their other devices hear of the change.
 */
function announceProfile(world: World, userId: number): void {
  addUserChange(world, userId, [userId, ...peopleAround(world, userId)]);
}

/** An empty text clears the field; undefined: it was not sent. */
function optionalText(
  body: Sent<Profile>,
  name: keyof Profile,
  longest: number,
): string | null | undefined {
  // For bio, a missing field gives undefined and leaves the stored text alone, '' or null gives
  // null and clears it, and 2001 characters are refused.
  const value = body[name];
  if (value === undefined) return undefined;
  if (value === null || value === '') return null;
  if (typeof value === 'string' && value.length <= longest) return value;
  throw new Refusal(400, `The field ${name} is too long or not valid.`);
}

async function changeProfile(call: Call): Promise<Response> {
  const world = call.get('world');
  const user = requireUser(call);
  const body = await readBody<Profile>(call);
  // A copy, because the row may be the shared empty profile, and because a later refusal must
  // leave the stored one untouched.
  const profile = { ...profileRow(world, user.id) };
  for (const [name, longest] of Object.entries(details) as [keyof Details, number][]) {
    const value = optionalText(body, name, longest);
    if (value !== undefined) profile[name] = value;
  }
  // Seven characters: the # and six hex digits.
  const accentColor = optionalText(body, 'accentColor', 7);
  if (accentColor !== undefined) profile.accentColor = accentColor;
  // Runs after the assignment, which does no harm because the copy is not stored yet. A cleared
  // colour is null and skips the test.
  if (accentColor && !/^#[0-9a-f]{6}$/i.test(accentColor)) {
    throw new Refusal(400, 'Choose a colour like #3366ff.');
  }
  // Read before the first write, so that a name that is too long does not leave the profile half
  // changed.
  const displayName = optionalText(body, 'displayName', 100);

  world.table(profilesTable).set(user.id, profile);
  if (displayName !== undefined) updateUser(world, user.id, { displayName });
  announceProfile(world, user.id);
  // The user is fetched again, so that the answer shows the new display name.
  return answer(call, { profile: ownProfile(world, requireUser(call)) });
}

async function uploadImage(call: Call): Promise<Response> {
  const world = call.get('world');
  const { id: userId } = requireUser(call);
  const { form, picture } = await readPicture(call);
  const type = form.get('type');
  if (type !== 'avatar' && type !== 'banner') throw new Refusal(400, 'The type is not valid.');
  // The pixel limit for faces does not apply to banners.
  if (type === 'avatar') refuseLargePicture(picture, MAX_FACE_PIXELS);
  const url = await keepFile(world, 'profile', picture);

  // Fetched again after the waiting above, in which another request may have changed the picture
  // or the profile. Older rows would bring back overwritten fields or delete the wrong file.
  const user = requireUser(call);
  const profile = profileRow(world, userId);
  const replaced = type === 'avatar' ? user.avatarUrl : profile.bannerUrl;
  if (type === 'avatar') updateUser(world, userId, { avatarUrl: url });
  else world.table(profilesTable).set(userId, { ...profile, bannerUrl: url });
  // The old file goes after the new address is stored, so that the row does not point to a deleted
  // picture.
  if (replaced !== null) await deleteFile(world, replaced);
  announceProfile(world, userId);
  return answer(call, { url });
}

export function addProfileArea(api: Api): void {
  api.get('/api/user/profile', (call) =>
    answer(call, { profile: ownProfile(call.get('world'), requireUser(call)) }),
  );
  api.put('/api/user/profile', changeProfile);
  api.get('/api/user/profile/:userId', (call) => {
    const world = call.get('world');
    const viewerId = requireUserId(call);
    // Asking for one's own id also takes this path and gives the version made for viewers.
    const user = findUser(world, idParam(call, 'userId'));
    if (user === undefined) throw new Refusal(404, 'This account does not exist.');
    return answer(call, { profile: profileFor(world, user, viewerId) });
  });
  api.post('/api/user/upload-profile-image', uploadImage);
  api.get('/uploads/profile/:id', (call) => {
    requireUserId(call);
    return sendFile(call);
  });
}

whenAccountDeleted((world, userId) => {
  // Both addresses must be read before the profile row is deleted below, or the banner's file
  // could no longer be found.
  const avatarUrl = findUser(world, userId)?.avatarUrl;
  const { bannerUrl } = profileRow(world, userId);
  // The deletions are started but not waited for.
  for (const url of [avatarUrl, bannerUrl]) if (url) void deleteFile(world, url);
  world.table(profilesTable).delete(userId);
});
