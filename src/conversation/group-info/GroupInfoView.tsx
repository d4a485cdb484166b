/*
 * Displays a group or channel read-only: photo, title, badges, member count, an about section and
 * a list of actions. The details come in from the parent, and a second query adds the number of
 * shared media, which the page does without until it arrives. Optional callbacks and the
 * permissions in the details decide which rows and buttons exist. Editing and the other panels are
 * left to the parent through callbacks, so the only state kept here is whether the photo is open
 * and whether the handle was just copied.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import type { DialogDetail } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate } from '@/i18n/translate';
import { dialogInfoQuery } from '@/messaging/api/queries';
import { linkifyText } from '@/tools/markdown/linkify';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { Avatar } from '@/ui/controls/Avatar';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import {
  AtSignIcon,
  ChannelIcon,
  CheckIcon,
  CopyIcon,
  EditIcon,
  GlobeIcon,
  ImageIcon,
  LockIcon,
  PaletteIcon,
  PeopleIcon,
  SearchIcon,
  ShieldIcon,
} from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import type { GroupWording } from './groupWording';
import { QuickActionRow } from './QuickActionRow';

/**
 * The dynamic import keeps the viewer out of the code that this page needs to open. The wrapper
 * object is there because the module has a named export, while a lazy component is expected under
 * `default`.
 */
const MediaViewer = lazyPart(async () => ({
  default: (await import('@/media/viewer/MediaViewer')).MediaViewer,
}));

/** What else belongs to the conversation. Each closes the information first. */
export interface GroupInfoActions {
  onOpenMembers: () => void;
  /**
   * Left undefined, the row for shared media is not shown at all.
   */
  onOpenMedia?: (() => void) | undefined;
  onOpenSearch: () => void;
  onOpenAppearance: () => void;
  /**
   * Left undefined, the row is not shown. A channel never shows it, even when the callback is
   * given.
   */
  onCompareCodes?: (() => void) | undefined;
}

interface GroupInfoViewProps extends GroupInfoActions {
  detail: DialogDetail;
  wording: GroupWording;
  onEdit: () => void;
}

/**
 * Becomes a button only when there is a picture to enlarge. The viewer is mounted just while it is
 * open, so closing it discards its state.
 */
function Photo({ url, title }: { url: string | null; title: string }) {
  const [isOpen, setOpen] = useState(false);
  // Built once and used in both branches, so the picture looks the same with or without the
  // button. An empty title falls back to the word for a room.
  const avatar = <Avatar src={url} name={title || translate('Room')} size={88} />;
  // Must stay below the `useState` call, since hooks have to run in the same order whether or not
  // the group has a photo.
  if (url === null) return avatar;
  return (
    <>
      <button
        type="button"
        className="rounded-full"
        aria-label={translate('View photo')}
        onClick={() => setOpen(true)}
      >
        {avatar}
      </button>
      {isOpen && (
        <MediaViewer open url={url} kind="image" fileName={title} onClose={() => setOpen(false)} />
      )}
    </>
  );
}

/**
 * Copies the handle with a leading @, although the text beside the icon shows it without. The icon
 * turns into a check mark for as long as `isCopied` holds.
 */
function HandleButton({ handle }: { handle: string }) {
  const { isCopied, copy } = useCopyText(
    text('Public handle copied'),
    text('Could not copy the public handle'),
    1800,
  );
  return (
    <button
      type="button"
      className="group-handle"
      aria-label={translate('Copy @{0}', [handle])}
      onClick={() => copy(`@${handle}`)}
    >
      <AtSignIcon size={16} />
      <bdi dir="ltr">{handle}</bdi>
      {isCopied ? <CheckIcon size={16} className="text-success" /> : <CopyIcon size={16} />}
    </button>
  );
}

/** A group or channel as its members see it. */
export function GroupInfoView({ detail, wording, onEdit, ...actions }: GroupInfoViewProps) {
  // `isPublic` may be undefined, and then neither the public nor the private badge appears.
  // Description and handle hide their section when both are null or empty.
  const { dialogId, type, avatarUrl, description, publicUsername, isPublic } = detail;
  // Until this has loaded, or if it fails, `info` is undefined and the media row shows a general
  // description in place of a number.
  const { data: info } = useQuery(dialogInfoQuery(dialogId));
  const title = detail.title ?? '';
  // Only for display. The choice between singular and plural uses the raw `participantCount`,
  // because the formatted text is no longer a number.
  const count = formatNumber(detail.participantCount);
  const isChannel = type === 'channel';
  // These arrive through the rest parameter, so an action added to `GroupInfoActions` reaches this
  // component without changing its signature.
  const { onOpenMembers, onOpenMedia, onOpenSearch, onOpenAppearance, onCompareCodes } = actions;
  return (
    <div className="group-info">
      <div className="group-hero">
        <Photo url={avatarUrl} title={title} />
        <div className="min-w-0 grow space-y-1.5">
          <h3 className="font-bold text-xl wrap-anywhere">
            <bdi>{title}</bdi>
          </h3>
          <p className="flex flex-wrap gap-1.5">
            <Badge>
              {isChannel ? <ChannelIcon size={12} /> : <PeopleIcon size={12} />}
              {translate(wording.kind)}
            </Badge>
            {isPublic !== undefined && (
              <Badge>
                {isPublic ? <GlobeIcon size={12} /> : <LockIcon size={12} />}
                {isPublic ? translate('Public') : translate('Private')}
              </Badge>
            )}
          </p>
          <p className="text-muted text-sm">
            {translate(plural(detail.participantCount, wording.one, wording.count), [count])}
          </p>
        </div>
        {detail.myPermissions?.changeInfo === true && (
          <Button variant="secondary" leftIcon={<EditIcon />} onClick={onEdit}>
            {translate('Edit')}
          </Button>
        )}
      </div>
      {(description || publicUsername) && (
        <section className="group-about">
          <h4 className="text-muted text-sm">{translate('About')}</h4>
          {description && (
            <p dir="auto" className="whitespace-pre-wrap wrap-anywhere">
              {linkifyText(description)}
            </p>
          )}
          {publicUsername && <HandleButton handle={publicUsername} />}
        </section>
      )}
      <section className="card-list" aria-label={translate('Quick actions')}>
        {onOpenMedia && (
          <QuickActionRow
            icon={<ImageIcon />}
            label={translate('Shared media')}
            detail={
              info
                ? translate(plural(info.mediaCount, '{0} item', '{0} items'), [
                    formatNumber(info.mediaCount),
                  ])
                : translate('Photos and files')
            }
            onClick={onOpenMedia}
          />
        )}
        {detail.canViewMembers && (
          <QuickActionRow
            icon={<PeopleIcon />}
            label={translate(wording.members)}
            detail={translate('{0} total', [count])}
            onClick={onOpenMembers}
          />
        )}
        <QuickActionRow
          icon={<SearchIcon />}
          label={translate('Search')}
          detail={translate('Find a message')}
          onClick={onOpenSearch}
        />
        <QuickActionRow
          icon={<PaletteIcon />}
          label={translate('Appearance')}
          detail={translate('Theme and wallpaper')}
          onClick={onOpenAppearance}
        />
        {onCompareCodes && !isChannel && (
          <QuickActionRow
            icon={<ShieldIcon />}
            label={translate('Compare codes')}
            detail={translate('Verify each member')}
            onClick={onCompareCodes}
          />
        )}
      </section>
    </div>
  );
}
