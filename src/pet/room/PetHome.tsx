/*
 * Lays out the pet's page and decides which game panel is open. usePetHome supplies the state and
 * the actions, and the adventure and the standing are worked out from its game record on each
 * render. Presses in the room call those actions directly or open the lobby, while presses on
 * quests go through begin, which picks an action, a game or another page. How a panel was opened
 * is remembered next to the panel itself, because closing depends on it.
 */
import './petHome.css';
import './petLine.css';
import '@/ui/forms/settings.css';
import { useEffect, useRef, useState } from 'react';
import { useNavigate } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { figure } from '@/pet/figure';
import { type GameId, gameOfQuest, isGameQuest, petGames } from '@/pet/games/gameCatalogue';
import { PetGamePanel } from '@/pet/games/PetGamePanel';
import { type QuestId, questFlags, zubiAdventure } from '@/pet/rules/quests';
import { zubiDayNumber, zubiStageFor, zubiStanding } from '@/pet/rules/stages';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { AiIcon } from '@/ui/icons';
import { GrowthJourney } from './GrowthJourney';
import { PetHeader } from './PetHeader';
import { PetStage } from './PetStage';
import { QuestPanel } from './QuestPanel';
import { StreakPanel } from './StreakPanel';
import { usePetHome } from './usePetHome';

/** Where Zubi lives, and what makes it grow. */
export function PetHome({ userId }: { userId: number | undefined }) {
  useLanguage();
  const navigate = useNavigate();
  const home = usePetHome(userId);
  const { name, game, clock, message, saveError } = home;
  // Null is no panel, 'lobby' the choice of games, and any other value the game being played.
  const [panel, setPanel] = useState<'lobby' | GameId | null>(null);
  // Tells a game picked in the lobby from one opened by its quest.
  const [isFromLobby, setFromLobby] = useState(false);
  const panelPlace = useRef<HTMLDivElement>(null);
  // Handed to PetStage, which puts it on the button for playing, so that close can return the
  // focus there.
  const playButton = useRef<HTMLButtonElement>(null);
  const adventure = zubiAdventure(game);
  const standing = zubiStanding(game.completedDays);

  // Runs for each change of panel, so going from the lobby to a game scrolls again where needed.
  // With 'nearest' the page stays still if the panel is already in full view.
  useEffect(() => {
    if (panel === null) return;
    const frame = requestAnimationFrame(() =>
      panelPlace.current?.scrollIntoView({ block: 'nearest', behavior: 'instant' }),
    );
    // Drops a scroll that is still waiting when the panel changes or the page goes away.
    return () => cancelAnimationFrame(frame);
  }, [panel]);

  // Sets both states together. Leaving out fromLobby resets it, so an earlier visit to the lobby
  // cannot affect how this panel closes.
  function open(next: 'lobby' | GameId, fromLobby = false) {
    setFromLobby(fromLobby);
    setPanel(next);
  }

  // Goes one step back. From the lobby to a game, the first close returns to the lobby and clears
  // isFromLobby, and the second shuts the panel. A game opened by its quest shuts at the first
  // close.
  function close() {
    if (isFromLobby) return open('lobby');
    setPanel(null);
    // The button that closed the panel goes away with it, so the keyboard needs a new place to go
    // on from.
    playButton.current?.focus();
  }

  // Takes the back action while a panel is open, with the same steps as the panel's own closing.
  useBackHandler(panel !== null, close);

  // Each quest leads to where it can be done; pressing it does not complete it here. A quest id
  // without a branch of its own ends up at '/chat', so a new kind of quest may need one.
  function begin(quest: QuestId) {
    if (isGameQuest(quest)) open(gameOfQuest(quest));
    else if (quest === 'feed') home.feed();
    else if (quest === 'rest') home.rest();
    else if (quest === 'pet') home.stroke();
    else navigate(quest === 'explore' ? '/chat/explore' : '/chat');
  }

  return (
    <>
      <PetHeader
        name={name}
        streak={game.streak}
        stardust={standing.stardust}
        onRename={home.rename}
      />
      <div className="pet-home">
        <div className="pet-page">
          <header className="pet-hello">
            <div>
              <p className="pet-eyebrow">{translate('A PLACE TO JUST BE')}</p>
              <h1>{translate('Home, with {0}.', [name])}</h1>
              <p>
                {adventure.claimed
                  ? translate('You showed up today. That’s how a little magic grows.')
                  : translate('Adventure {0} is waiting. Let’s make today count.', [
                      adventure.number,
                    ])}
              </p>
            </div>
            <p className="pet-level">
              <small>{translate('LEVEL')}</small>
              <b>{figure(standing.level)}</b>
              <small>{translate('{0} XP', [standing.xp])}</small>
            </p>
          </header>
          <PetStage home={home} playButton={playButton} onPlay={() => open('lobby')} />
          <QuestPanel
            adventure={adventure}
            clock={clock}
            isResting={home.isResting}
            onQuest={begin}
            onClaim={home.claim}
          />
          <div className="pet-line">
            <p role="status">
              <AiIcon size={18} />
              <span>
                {translate(
                  message || 'Tiny steps count. Your next legendary chapter starts here.',
                  [name],
                )}
              </span>
            </p>
            {saveError && (
              <p role="alert">
                {translate(
                  'Progress couldn’t be saved. Allow browser storage and try the action again.',
                )}
              </p>
            )}
          </div>
          {panel && (
            <div ref={panelPlace} className="pet-panel">
              <PetGamePanel
                panel={panel}
                featured={petGames.find(({ quest }) =>
                  adventure.quests.some(({ id }) => id === quest),
                )}
                played={petGames.filter(({ quest }) => game[questFlags[quest]])}
                art={zubiStageFor(game.completedDays).art}
                onPick={(id) => open(id, true)}
                onWin={home.win}
                onClose={close}
              />
            </div>
          )}
          <StreakPanel game={game} today={zubiDayNumber(clock)} />
          <GrowthJourney completedDays={game.completedDays} />
          <p className="pet-foot">
            {translate(
              'Progress syncs securely across your devices. Quests reset at local midnight.',
            )}
          </p>
        </div>
      </div>
      <MainNavDock active="zubi" />
    </>
  );
}
