/*
 * Joins the button for attaching with the menu it opens and with whatever the choices in that menu
 * need. Files, polls, boards and articles each have a hook that returns callbacks for the menu and
 * elements to render. Those elements stand beside the menu, not inside it, so they remain when the
 * menu closes.
 */
import { useCallback } from 'react';
import type { ChatComposerProps } from '@/conversation/composer/composerProps';
import { ToolButton } from '@/conversation/composer/ToolButton';
import { useSheet } from '@/conversation/composer/useSheet';
import { translate } from '@/i18n/translate';
import { useComposerSend } from '@/messaging/send/sendText';
import { AttachIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { sendLocation } from './sendLocation';
import { useArticle } from './useArticle';
import { usePollsAndBoards } from './usePollsAndBoards';
import { useWaitingFiles } from './useWaitingFiles';

const ShareMenu = lazyPart(async () => ({ default: (await import('./ShareMenu')).ShareMenu }));

interface AttachButtonProps {
  composer: ChatComposerProps;
  onPress: () => void;
}

/** All that can be added to a conversation besides words, and the sheets in which it is prepared. */
export function AttachButton({ composer, onPress }: AttachButtonProps) {
  const { dialogId, onTogether } = composer;
  // One sender for polls, boards, articles and locations; files get the composer's props instead.
  const sendText = useComposerSend(composer);
  const files = useWaitingFiles(composer);
  const pollsAndBoards = usePollsAndBoards(composer, sendText);
  const article = useArticle(dialogId, sendText);
  const menu = useSheet();
  const { open } = menu;
  // ToolButton is memoized, so a new function at each render would make it render at each key.
  // Depending on open instead of the whole menu object keeps this one the same as long as onPress
  // and open are. The caller's onPress runs before the menu opens.
  const openMenu = useCallback(() => {
    onPress();
    open();
  }, [onPress, open]);
  return (
    <>
      <ToolButton icon={AttachIcon} label={translate('Attach')} onPress={openMenu} />
      {files.preview}
      {menu.wasOpened && (
        <ShareMenu
          open={menu.isOpen}
          onClose={menu.close}
          onGallery={files.chooseMedia}
          onCamera={files.openCamera}
          onFile={files.chooseFiles}
          onMusic={files.chooseMusic}
          {...pollsAndBoards.entries}
          onArticle={article.open}
          onLocation={() => sendLocation(sendText, false)}
          onLiveLocation={() => sendLocation(sendText, true)}
          onTogether={onTogether}
        />
      )}
      {pollsAndBoards.sheets}
      {article.editor}
    </>
  );
}
