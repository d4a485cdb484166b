/*
 * Lists today's quests with their progress, the time left and the button for the reward. The
 * adventure comes in ready-made, and this code turns it into labels, segments and closed or open
 * buttons. Presses go up with the quest's id, or as a claim, and nothing is counted or stored
 * here. The time left follows the clock passed in, so it moves on when the parent renders with a
 * new one.
 */
import './quests.css';
import { translate } from '@/i18n/translate';
import { figure } from '@/pet/figure';
import { pressable } from '@/pet/pressable';
import type { QuestId, ZubiAdventure, ZubiQuest } from '@/pet/rules/quests';
import { Button } from '@/ui/controls/Button';
import { CheckIcon, GiftIcon } from '@/ui/icons';

const MINUTE_MS = 60_000;

/** Until local midnight, which a change of the clocks may bring nearer. */
function minutesToMidnight(now: number): number {
  const midnight = new Date(now);
  // Hour 24 rolls over to 0:00 of the next day in local time, also at the end of a month.
  midnight.setHours(24, 0, 0, 0);
  // Rounded up, so 90 seconds show as 2 minutes, and never below 1.
  return Math.max(1, Math.ceil((midnight.getTime() - now) / MINUTE_MS));
}

interface QuestButtonProps {
  quest: ZubiQuest;
  place: number;
  isClosed: boolean;
  onPress: () => void;
}

/**
 * Pressable is given both reasons for being closed, but the check mark and the praise depend on
 * isDone alone.
 */
function QuestButton({ quest, place, isClosed, onPress }: QuestButtonProps) {
  // Going past the target also counts as done.
  const isDone = quest.value >= quest.target;
  return (
    <button
      type="button"
      className="pet-quest"
      data-done={isDone || undefined}
      {...pressable(isDone || isClosed, onPress)}
    >
      <span className="pet-quest-mark">{isDone && <CheckIcon size={16} strokeWidth={3} />}</span>
      <span>
        <small>{translate('QUEST {0}', [`${figure(0)}${figure(place)}`])}</small>
        <b>{quest.title}</b>
        <span>{isDone ? translate('Lovely work. Quest complete!') : quest.detail}</span>
      </span>
      <em>
        {figure(quest.value)}/{figure(quest.target)}
      </em>
    </button>
  );
}

interface QuestPanelProps {
  adventure: ZubiAdventure;
  clock: number;
  isResting: boolean;
  /**
   * Called for quests that are not done; resting again is held back while the pet rests.
   */
  onQuest: (quest: QuestId) => void;
  onClaim: () => void;
}

/** What makes the pet grow today. */
export function QuestPanel({ adventure, clock, isResting, onQuest, onClaim }: QuestPanelProps) {
  // The segments fill from the start by the number done, whichever quests those were: with two
  // done, the first two are on.
  const { quests, done, claimed, ready, number } = adventure;
  // Split into hours and minutes below: 125 becomes 2h 5m.
  const minutes = minutesToMidnight(clock);
  // Claimed is asked before ready, so a collected reward keeps its own label even if ready is
  // still true. The button is open just for the middle case.
  const claimLabel = () => {
    if (claimed) return translate('Reward collected');
    if (ready) return translate('Claim today’s reward');
    return translate('Finish all {0} quests', [quests.length]);
  };
  return (
    <section className="set-card pet-quests">
      <header>
        <p className="pet-eyebrow">{translate('ONE DAY CLOSER TO MYTHIC')}</p>
        <h2>{translate('Today’s adventure')}</h2>
        <span className="pet-token" aria-hidden="true">
          {figure(number)}
        </span>
      </header>
      <div className="pet-quest-sum">
        <span>
          {claimed
            ? translate('Adventure complete')
            : translate('{0} of {1} quests complete', [done, quests.length])}
        </span>
        <small>{translate('Resets in {0}h {1}m', [Math.floor(minutes / 60), minutes % 60])}</small>
        <div
          className="pet-segments"
          role="progressbar"
          aria-label={translate('Daily quests')}
          aria-valuemin={0}
          aria-valuemax={quests.length}
          aria-valuenow={done}
        >
          {quests.map(({ id }, at) => (
            <i key={id} data-on={at < done || undefined} />
          ))}
        </div>
      </div>
      <div className="pet-quest-list">
        {quests.map((quest, at) => (
          <QuestButton
            key={quest.id}
            quest={quest}
            place={at + 1}
            isClosed={quest.id === 'rest' && isResting}
            onPress={() => onQuest(quest.id)}
          />
        ))}
      </div>
      <div className="pet-treasure">
        <p>
          <b>{translate('Your daily treasure')}</b>
          <small>{translate('100 XP + 20 stardust + a day of growth')}</small>
        </p>
        <Button leftIcon={<GiftIcon />} {...pressable(claimed || !ready, onClaim)}>
          {claimLabel()}
        </Button>
      </div>
    </section>
  );
}
