/*
 * Shows either the lobby or the one game named by panel, together with the colours that the marks
 * are painted with. The lobby reports the chosen game through onPick. A game reports a bare win,
 * and the switch adds the quest it counts for before passing it on to onWin.
 */
import type { ZubiStage } from '@/pet/rules/stages';
import { EchoLightsGame } from './EchoLightsGame';
import type { GameId, GameQuestId, PetGame } from './gameCatalogue';
import { MoonMotesGame } from './MoonMotesGame';
import { MarkColours } from './marks';
import { PeekabooGame } from './PeekabooGame';
import { PetalSortGame } from './PetalSortGame';
import { PetGamesLobby } from './PetGamesLobby';
import { StarPairsGame } from './StarPairsGame';
import { StarPathGame } from './StarPathGame';

interface PetGamePanelProps {
  panel: 'lobby' | GameId;
  featured: PetGame | undefined;
  played: readonly PetGame[];
  art: ZubiStage['art'];
  onPick: (id: GameId) => void;
  onWin: (quest: GameQuestId) => void;
  onClose: () => void;
}

function OpenPanel({ panel, featured, played, art, onPick, onWin, onClose }: PetGamePanelProps) {
  // Each id in the catalogue needs its own case, as there is no default: an id without one would
  // leave the switch with undefined.
  switch (panel) {
    case 'lobby':
      return <PetGamesLobby {...{ featured, played, onPick, onClose }} />;
    // The quest can differ from the id of the game: pairs counts for play. The pair has to agree
    // with the entry in petGames.
    case 'pairs':
      return <StarPairsGame onWin={() => onWin('play')} onClose={onClose} />;
    case 'glow':
      return <MoonMotesGame onWin={() => onWin('glow')} onClose={onClose} />;
    case 'echo':
      return <EchoLightsGame onWin={() => onWin('echo')} onClose={onClose} />;
    case 'orbit':
      return <StarPathGame onWin={() => onWin('orbit')} onClose={onClose} />;
    case 'peek':
      return <PeekabooGame art={art} onWin={() => onWin('peek')} onClose={onClose} />;
    case 'bloom':
      return <PetalSortGame onWin={() => onWin('bloom')} onClose={onClose} />;
  }
}

/** The lobby or one game; what is closed is forgotten. */
export function PetGamePanel(props: PetGamePanelProps) {
  return (
    <>
      <MarkColours />
      <OpenPanel {...props} />
    </>
  );
}
