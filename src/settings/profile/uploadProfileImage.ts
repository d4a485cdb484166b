/*
 * Shrinks a chosen picture to the limits of its kind, stores it on the server and lets the rest of
 * the app know. The work runs inside attempt, which gets the failure title, and the success toast
 * follows only when attempt reports that it was done.
 */
import { getProfile, postProfileImage } from '@/account/profileApi';
import { queryKeys } from '@/api/queryKeys';
import { text } from '@/i18n/text';
import { ownProfileChanged } from '@/messaging/api/personChanged';
import { useAuthStore } from '@/session/authStore';
import { requireSession } from '@/session/session';
import { downscalePicture } from '@/ui/downscalePicture';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';

export type ProfileImage = 'avatar' | 'banner';

const bounds = {
  avatar: { maxW: 640, maxH: 640, quality: 0.92 },
  banner: { maxW: 1600, maxH: 640, quality: 0.9 },
} as const;

const done: Readonly<Record<ProfileImage, string>> = {
  avatar: text('Avatar updated'),
  banner: text('Banner updated'),
};

export const profileQuery = {
  queryKey: queryKeys.profile,
  queryFn: ({ signal }: { signal: AbortSignal }) => getProfile(signal),
};

/** Says how it went. */
export async function uploadProfileImage(file: File, kind: ProfileImage): Promise<void> {
  const isDone = await attempt(text('Upload failed'), async (userId) => {
    const smaller = await downscalePicture(file, bounds[kind]);
    const { ended } = requireSession(userId);
    const stored = await postProfileImage(smaller, kind, { signal: ended });
    // The session is asked for again after the upload, so that the new address is spread over the
    // user as it is now. A banner leaves the stored user alone.
    const { user } = requireSession(userId);
    if (kind === 'avatar' && stored !== null) {
      useAuthStore.getState().setUser({ ...user, avatarUrl: stored.url });
    }
    await ownProfileChanged(userId);
  });
  if (isDone) toast.success(done[kind]);
}
