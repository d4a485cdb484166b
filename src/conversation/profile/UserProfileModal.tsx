/*
 * Shows a person's profile in a modal sheet, with buttons for what the caller offers to do. The
 * profile is read only while the sheet is open and has a person's id; until it is there,
 * placeholders or a failure with a retry take its place. Whether the person is online is worked
 * out once in the modal and handed down, so picture and text agree. The callbacks travel unchanged
 * through the body to the buttons, and one that is missing leaves its button out.
 */
import './profile.css';
import { useQuery } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { describeError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import type { UserProfile } from '@/contract/users';
import { formatLastSeen } from '@/i18n/dates';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { ownAddress } from '@/lib/ownAddress';
import { userProfileQuery } from '@/messaging/api/queries';
import { useIsOnline } from '@/messaging/sync/useIsOnline';
import { Avatar } from '@/ui/controls/Avatar';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { useMeasuredAddress } from '@/ui/controls/MeasuredPicture';
import { PersonName } from '@/ui/controls/PersonName';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { Skeleton } from '@/ui/controls/Skeleton';
import { displayNameOf } from '@/ui/format';
import {
  AtSignIcon,
  CalendarIcon,
  ChatIcon,
  GiftIcon,
  GlobeIcon,
  ImageIcon,
  MapPinIcon,
  PersonIcon,
  PhoneIcon,
  SecurityIcon,
  VideoIcon,
  XIcon,
} from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { copyText } from '@/ui/overlays/copyText';
import { Modal } from '@/ui/overlays/Modal';
import { profileBanner } from './profileBanner';
import { birthdayText, joinedText, websiteLink } from './profileDetails';

/**
 * Each callback decides on its own button. The explicit undefined lets a caller pass on the result
 * of a condition without leaving the property out.
 */
interface ProfileActions {
  onMessage?: (() => void) | undefined;
  onAudioCall?: (() => void) | undefined;
  onVideoCall?: (() => void) | undefined;
  onVerify?: (() => void) | undefined;
  onSharedMedia?: (() => void) | undefined;
}

interface UserProfileModalProps extends ProfileActions {
  /**
   * Null while nobody is chosen, and then nothing is read.
   */
  userId: number | null;
  open: boolean;
  onClose: () => void;
}

const copyUsername = (username: string) =>
  copyText(`@${username}`, text('Username copied'), text('Copy failed'));

/**
 * The icon must stay a direct child of the item, as the svg classes reach no deeper. With
 * dir="auto" each value takes its direction from its own letters, whatever the language of the
 * app.
 */
function Detail({ icon, children }: { icon: ReactNode; children: ReactNode }) {
  return (
    <li className="flex items-center gap-3 py-1.5 [&>svg]:size-4.5 [&>svg]:shrink-0 [&>svg]:text-muted">
      {icon}
      <span dir="auto" className="min-w-0 wrap-anywhere">
        {children}
      </span>
    </li>
  );
}

/**
 * Each row depends on its own value, and an empty string counts as none, so a profile with nothing
 * filled in gives a list without rows.
 */
function Details({ profile }: { profile: UserProfile }) {
  const { pronouns, location, website, birthday } = profile;
  // The row hangs on this result and not on the written website: without a link there is no row,
  // and only what websiteLink gives reaches the href.
  const link = website ? websiteLink(website) : null;
  return (
    <ul>
      {pronouns && <Detail icon={<PersonIcon />}>{pronouns}</Detail>}
      {location && <Detail icon={<MapPinIcon />}>{location}</Detail>}
      {link && (
        <Detail icon={<GlobeIcon />}>
          <a
            href={link.href}
            target="_blank"
            rel="noopener noreferrer"
            dir="ltr"
            className="text-accent-ink underline-offset-2 hover:underline"
          >
            {link.label}
          </a>
        </Detail>
      )}
      {birthday && <Detail icon={<GiftIcon />}>{birthdayText(birthday)}</Detail>}
      {profile.createdAt && <Detail icon={<CalendarIcon />}>{joinedText(profile)}</Detail>}
    </ul>
  );
}

/**
 * With no callbacks the grid has no children at all, and empty:hidden then takes it and its
 * padding out of the sheet.
 */
function Actions(actions: ProfileActions) {
  const { onMessage, onAudioCall, onVideoCall, onVerify, onSharedMedia } = actions;
  // Alone in their row they share it, like the buttons below.
  const width = onMessage ? undefined : 'grow rounded-md';
  // The row of call and message buttons needs a condition of its own. Drawn without buttons it
  // would still be a child, and the grid would no longer count as empty.
  return (
    <div className="grid gap-2 pt-2 empty:hidden">
      {(onMessage || onAudioCall || onVideoCall) && (
        <div className="flex gap-2">
          {onMessage && (
            <Button className="grow" onClick={onMessage}>
              <ChatIcon />
              {translate('Message')}
            </Button>
          )}
          {onAudioCall && (
            <IconButton
              variant="surface"
              className={width}
              label={translate('Voice call')}
              onClick={onAudioCall}
            >
              <PhoneIcon />
            </IconButton>
          )}
          {onVideoCall && (
            <IconButton
              variant="surface"
              className={width}
              label={translate('Video call')}
              onClick={onVideoCall}
            >
              <VideoIcon />
            </IconButton>
          )}
        </div>
      )}
      {onSharedMedia && (
        <Button variant="secondary" onClick={onSharedMedia}>
          <ImageIcon />
          {translate('Shared media')}
        </Button>
      )}
      {onVerify && (
        <Button variant="secondary" onClick={onVerify}>
          <SecurityIcon />
          {translate('Verify end-to-end encryption')}
        </Button>
      )}
    </div>
  );
}

interface ProfileBodyProps extends ProfileActions {
  profile: UserProfile;
  /**
   * Comes from the modal and may differ from the isOnline within the profile.
   */
  isOnline: boolean;
}

/**
 * Expects a profile that is already loaded, so waiting and failing are left to the modal. What
 * remains of the props after the first two are the callbacks, which go on to Actions as they are.
 */
function ProfileBody({ profile, isOnline, ...actions }: ProfileBodyProps) {
  const { username, avatarUrl, lastSeenAt, statusMessage, bio, contactName } = profile;
  // The modal names its panel with the same function, so heading and label agree.
  const name = displayNameOf(profile);
  return (
    <div className="profile-body">
      <div className="flex items-end justify-between gap-2">
        <Avatar
          src={avatarUrl}
          name={name}
          size={92}
          showPresence
          online={isOnline}
          className="profile-face"
        />
        <span className="flex flex-wrap items-center justify-end gap-1.5 pb-1">
          <PlatformRoleBadge role={profile.platformRole} />
          <Badge tone="success">{translate('E2EE')}</Badge>
          {contactName && <Badge>{translate('Contact')}</Badge>}
        </span>
      </div>
      <div>
        <h2 className="font-bold text-xl wrap-anywhere">
          <PersonName name={name} role={profile.platformRole} />
        </h2>
        <button
          type="button"
          className="-my-2 -ms-2 flex min-h-11 max-w-full items-center rounded-md px-2 text-muted hover:bg-foreground/5"
          onClick={() => username && copyUsername(username)}
        >
          <bdi dir="ltr" className="flex min-w-0 items-center gap-px text-start wrap-anywhere">
            <AtSignIcon size={15} className="shrink-0" />
            {username}
          </bdi>
        </button>
        <p className={isOnline ? 'text-sm text-success' : 'text-muted text-sm'}>
          {formatLastSeen(lastSeenAt, isOnline)}
        </p>
      </div>
      {statusMessage && (
        <p dir="auto" className="rounded-lg bg-foreground/5 px-3.5 py-2.5 wrap-anywhere">
          {statusMessage}
        </p>
      )}
      {bio && (
        <p dir="auto" className="whitespace-pre-wrap wrap-anywhere">
          {isolateNumbers(bio)}
        </p>
      )}
      <Details profile={profile} />
      <Actions {...actions} />
    </div>
  );
}

/** What somebody tells of themselves, and what can be done with them. */
export function UserProfileModal({ userId, open, onClose, ...actions }: UserProfileModalProps) {
  useLanguage();
  // Hooks have to run on each render, so a missing id is filled in with 0, and enabled keeps that
  // from being asked for. A profile counts as fresh for 300 000 ms, five minutes, and opening it
  // again within that time does not read it anew. Unused, it stays in the cache for half an hour.
  const reading = useQuery({
    ...userProfileQuery(userId ?? 0),
    enabled: open && userId !== null,
    staleTime: 300_000,
    gcTime: 1_800_000,
  });
  const { data: profile, isFetching, refetch } = reading;
  const error = readFailure(reading);
  // The ?? passes over null and undefined alone. A false from useIsOnline therefore stands even
  // where the profile, read up to minutes ago, says true. If neither knows, the person counts as
  // offline.
  const isOnline = useIsOnline(userId ?? 0) ?? profile?.isOnline ?? false;
  const name = profile ? displayNameOf(profile) : translate('Profile');
  // A hook too, so it is called before there is a profile, and the address is then undefined.
  const bannerUrl = useMeasuredAddress(ownAddress(profile?.bannerUrl));
  // Exactly one of three things stands below the banner. A profile goes first, even if a later
  // read of it failed. Without one, placeholders show as long as there is no error or a read is
  // under way, so pressing Try again brings them back in place of the old error. The failure shows
  // only when nothing is being read.
  return (
    <Modal
      open={open}
      onClose={onClose}
      bare
      initialFocus="panel"
      ariaLabel={translate('{0} profile', [name])}
    >
      <div className="profile-sheet">
        <div className="profile-banner" style={profile && profileBanner({ ...profile, bannerUrl })}>
          <IconButton label={translate('Close')} onClick={onClose}>
            <XIcon />
          </IconButton>
        </div>
        {profile && <ProfileBody profile={profile} isOnline={isOnline} {...actions} />}
        {!profile && (error === null || isFetching) && (
          <div
            className="profile-body profile-awaited"
            role="status"
            aria-label={translate('Loading')}
          >
            <span className="profile-face" />
            <Skeleton rounded="full" className="h-6 w-2/5" />
            <Skeleton rounded="full" className="h-4 w-1/4" />
            <Skeleton rounded="full" className="mt-4 h-4 w-1/2" />
            <Skeleton rounded="lg" className="mt-3 h-10" />
            <Skeleton rounded="lg" className="h-10" />
            <Skeleton rounded="lg" className="h-10" />
          </div>
        )}
        {!profile && error !== null && !isFetching && (
          <EmptyState
            className="py-10"
            title={translate('Couldn’t load this profile')}
            description={describeError(error)}
            action={<Button onClick={() => refetch()}>{translate('Try again')}</Button>}
          />
        )}
      </div>
    </Modal>
  );
}
