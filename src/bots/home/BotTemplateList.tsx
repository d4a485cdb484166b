/*
 * Lists the ready-made templates as buttons and reports the id of the pressed one; making the bot
 * is left to the parent. A few are shown at first, and one button unfolds and folds the rest.
 */
import { type CSSProperties, useId, useState } from 'react';
import { botTemplates } from '@/bots/workflow/templates';
import { translate, useLanguage } from '@/i18n/translate';
import {
  AiIcon,
  BellIcon,
  BoardsIcon,
  BotIcon,
  GlobeIcon,
  HandIcon,
  HelpIcon,
  type IconComponent,
  NotepadIcon,
  PersonPlusIcon,
  SearchIcon,
  WorkflowIcon,
} from '@/ui/icons';

/**
 * The end given to `slice`, so the order of `botTemplates` decides which four are seen first.
 * Unfolded, the end is undefined, which `slice` takes as the end of the list.
 */
const SHOWN_AT_FIRST = 4;

/** A sign for each template, and the hue of its ground. */
const looks: Readonly<Record<string, { Icon: IconComponent; hue: number }>> = {
  welcome: { Icon: HandIcon, hue: 262 },
  lead: { Icon: PersonPlusIcon, hue: 174 },
  faq: { Icon: HelpIcon, hue: 38 },
  ai: { Icon: AiIcon, hue: 212 },
  research: { Icon: GlobeIcon, hue: 212 },
  search: { Icon: SearchIcon, hue: 174 },
  schedule: { Icon: BellIcon, hue: 38 },
  board: { Icon: BoardsIcon, hue: 340 },
  webhook: { Icon: WorkflowIcon, hue: 262 },
  memory: { Icon: NotepadIcon, hue: 340 },
};

/**
 * Keeps nothing but whether the list is unfolded, which is lost when the list leaves the page.
 */
export function BotTemplateList({ onChoose }: { onChoose: (templateId: string) => void }) {
  const language = useLanguage();
  const [isWhole, setWhole] = useState(false);
  const listId = useId();
  // Asked for at each render, so that the templates follow a change of language; the flag is true
  // for Persian.
  const templates = botTemplates(language === 'fa');
  return (
    <section>
      <div className="bots-bar">
        <div>
          <h2>{translate('Start with a template')}</h2>
          <p>{translate('A head start, ready to make your own.')}</p>
        </div>
        <button
          type="button"
          className="bots-more"
          aria-expanded={isWhole}
          aria-controls={listId}
          onClick={() => setWhole(!isWhole)}
        >
          {isWhole ? translate('Show less') : translate('View all')}
        </button>
      </div>
      <ul id={listId} className="bot-templates">
        {templates.slice(0, isWhole ? undefined : SHOWN_AT_FIRST).map((template) => {
          // A template whose id has no entry in `looks` still gets a sign and a hue, so a new
          // template can be added without one.
          const { Icon, hue } = looks[template.id] ?? { Icon: BotIcon, hue: 212 };
          // The hue reaches the stylesheet as the custom property `--hue`. `CSSProperties` does
          // not know that name, hence the cast.
          return (
            <li key={template.id}>
              <button type="button" onClick={() => onChoose(template.id)}>
                <span aria-hidden="true" style={{ '--hue': hue } as CSSProperties}>
                  <Icon size={19} />
                </span>
                <span>
                  <b>{translate(template.name)}</b>
                  {translate(template.description)}
                </span>
              </button>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
