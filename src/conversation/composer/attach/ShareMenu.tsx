/*
 * Builds the menu of things to add from the callbacks it is given. Entries are gathered into three
 * lists, for media, tools and things done together, and one helper renders each list, leaving out
 * entries without a callback. A choice closes the menu and then runs its callback.
 */
import './shareMenu.css';
import type { ReactNode } from 'react';
import type { TogetherKind } from '@/contract/together';
import { translate, useLanguage } from '@/i18n/translate';
import { togetherKinds } from '@/tools/together/togetherKinds';
import { hapticLight } from '@/ui/haptics';
import {
  BoardsIcon,
  BookIcon,
  CameraIcon,
  ChevronEndIcon,
  FileIcon,
  type IconComponent,
  ImageIcon,
  MapPinIcon,
  MusicIcon,
  PollIcon,
  SignalIcon,
} from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';

/**
 * Undefined is allowed explicitly, so a caller can pass on a callback that may be missing without
 * a check of its own.
 */
type Action = (() => void) | undefined;

/** Only what has a callback is offered. */
export interface ShareMenuProps {
  open: boolean;
  onClose: () => void;
  onGallery?: Action;
  onCamera?: Action;
  onFile?: Action;
  onMusic?: Action;
  onBoard?: Action;
  onPoll?: Action;
  onArticle?: Action;
  onLocation?: Action;
  onLiveLocation?: Action;
  onTogether?: ((kind: TogetherKind) => void) | undefined;
}

interface Entry {
  label: string;
  icon: IconComponent;
  onChoose: Action;
}

/** The sheet of what can be added to a conversation. */
export function ShareMenu({ open, onClose, onTogether, ...actions }: ShareMenuProps) {
  // The labels below are translated anew at each render, so they must be built in here and not
  // once for the module.
  useLanguage();
  const media: Entry[] = [
    { label: translate('Gallery'), icon: ImageIcon, onChoose: actions.onGallery },
    { label: translate('Camera'), icon: CameraIcon, onChoose: actions.onCamera },
    { label: translate('File'), icon: FileIcon, onChoose: actions.onFile },
    { label: translate('Music'), icon: MusicIcon, onChoose: actions.onMusic },
  ];
  const tools: Entry[] = [
    { label: translate('Board'), icon: BoardsIcon, onChoose: actions.onBoard },
    { label: translate('Poll'), icon: PollIcon, onChoose: actions.onPoll },
    { label: translate('Article'), icon: BookIcon, onChoose: actions.onArticle },
    { label: translate('Location'), icon: MapPinIcon, onChoose: actions.onLocation },
    { label: translate('Live location'), icon: SignalIcon, onChoose: actions.onLiveLocation },
  ];
  // Without onTogether each onChoose must be undefined too. A wrapper made regardless would count
  // as a callback, and the entry would be offered but do nothing.
  const together = togetherKinds.map(({ kind, title, icon }) => ({
    label: translate(title),
    icon,
    onChoose: onTogether && (() => onTogether(kind)),
  }));

  // The label serves as the key, so labels within one list must differ. The optional end is put
  // after each label.
  function group(name: string, entries: readonly Entry[], end?: ReactNode) {
    // If only onPoll is given, the tools shrink from five entries to one, and the other two lists
    // return null instead of leaving empty boxes.
    const offered = entries.filter(({ onChoose }) => onChoose);
    if (offered.length === 0) return null;
    return (
      <div className={name}>
        {offered.map(({ label, icon: Icon, onChoose }) => (
          <button
            key={label}
            type="button"
            onClick={() => {
              hapticLight();
              // Closing comes first, so that a sheet opened by the choice follows the request to
              // close this one.
              onClose();
              // Entries without a callback were filtered out above; the question mark only
              // satisfies the type.
              onChoose?.();
            }}
          >
            <span className="share-icon">
              <Icon />
            </span>
            {label}
            {end}
          </button>
        ))}
      </div>
    );
  }

  // One element serves both lists below the media, which get no arrow.
  const arrow = <ChevronEndIcon size={17} />;
  return (
    <Modal
      open={open}
      onClose={onClose}
      title={translate('Add to conversation')}
      initialFocus="panel"
    >
      {group('share-media', media)}
      {group('share-list', tools, arrow)}
      {group('share-list', together, arrow)}
    </Modal>
  );
}
