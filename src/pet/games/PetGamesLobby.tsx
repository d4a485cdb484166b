/*
 * Lists the catalogue as one button per game, marks today's quest and the games already won, and
 * hands the id of the pressed game to onPick. It keeps no state: featured and played come from the
 * parent, and PanelHead draws the heading and the close button. A game that was won stays open to
 * be played again.
 */
import './lobby.css';
import { translate } from '@/i18n/translate';
import { CheckIcon } from '@/ui/icons';
import { type GameId, type PetGame, petGames } from './gameCatalogue';
import { gameMarks, Mark } from './marks';
import { PanelHead } from './PanelHead';

interface PetGamesLobbyProps {
  featured: PetGame | undefined;
  /** Won today. */
  played: readonly PetGame[];
  onPick: (id: GameId) => void;
  onClose: () => void;
}

export function PetGamesLobby({ featured, played, onPick, onClose }: PetGamesLobbyProps) {
  return (
    <section className="set-card" aria-label={translate('Meadow games')}>
      <PanelHead
        eyebrow={translate('MOONBEAM ARCADE')}
        title={translate('Meadow games')}
        closeLabel={translate('Close meadow games')}
        onClose={onClose}
      >
        {translate(
          'Pick a game. Today’s quest is highlighted — the others are extra joy, any time.',
        )}
      </PanelHead>
      <div className="games">
        {petGames.map((game) => {
          // includes and the comparison with featured go by identity, so both props must hold the
          // very objects of petGames; an equal copy would match nothing. With featured undefined
          // no game is highlighted.
          const wasPlayed = played.includes(game);
          // Translated here because it goes as a finished word into '{0} · played' below.
          const kind = translate(game === featured ? 'Today’s quest' : game.kind);
          return (
            <button
              key={game.id}
              type="button"
              data-today={game === featured || undefined}
              data-played={wasPlayed || undefined}
              onClick={() => onPick(game.id)}
            >
              <span className="game-tile">
                {wasPlayed ? <CheckIcon strokeWidth={2.4} /> : <Mark>{gameMarks[game.id]}</Mark>}
              </span>
              <span>
                <small>{wasPlayed ? translate('{0} · played', [kind]) : kind}</small>
                <b>{translate(game.title)}</b>
                <span>{translate(game.blurb)}</span>
              </span>
            </button>
          );
        })}
      </div>
    </section>
  );
}
