/*
 * Puts together the page of the bots: an idea in words, the library, the templates and the dialog
 * that makes a bot. The three ways to begin all end in `newBot`, and setting it opens the dialog;
 * null closes it.
 */
import './botHome.css';
import { useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { useKeptWords } from '@/messaging/drafts/keptWords';
import { Button } from '@/ui/controls/Button';
import { PlusIcon } from '@/ui/icons';
import { BotIdea } from './BotIdea';
import { BotLibrary } from './BotLibrary';
import { BotTemplateList } from './BotTemplateList';
import { BOT_IDEA, CreateBotDialog, type NewBot } from './CreateBotDialog';

/** Where bots are made, kept and found. */
export function BotHome({ userId }: { userId: number }) {
  useLanguage();
  // Kept under the key that `CreateBotDialog` empties once a bot was made from the idea. Closing
  // the dialog without creating leaves the text in place.
  const [idea, setIdea] = useKeptWords(BOT_IDEA);
  const [newBot, setNewBot] = useState<NewBot | null>(null);
  // A null idea tells the dialog that no AI builder follows, so it offers the choice of a
  // template.
  const create = (templateId: string) => setNewBot({ templateId, idea: null });
  return (
    <div className="bots-home">
      <header>
        <div className="bots-heading">
          <small>{translate('OSMIRE ASSISTANT')}</small>
          <h1>{translate('Your bots')}</h1>
          <p>{translate('A little help for the things you do every day.')}</p>
        </div>
        <Button
          variant="secondary"
          aria-label={translate('Create bot')}
          leftIcon={<PlusIcon />}
          onClick={() => create('welcome')}
        >
          <span className="bots-create-words">{translate('Create bot')}</span>
        </Button>
      </header>
      <BotIdea
        idea={idea}
        onChange={setIdea}
        onBuild={() => setNewBot({ templateId: 'welcome', idea })}
      />
      <BotLibrary userId={userId} />
      <BotTemplateList onChoose={create} />
      <footer>{translate('Runs on Osmire. You decide what each bot can do.')}</footer>
      <CreateBotDialog userId={userId} newBot={newBot} onClose={() => setNewBot(null)} />
    </div>
  );
}
