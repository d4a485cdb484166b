/*
 * Shows the stages of growth as a list, with a bar towards day 100 below it. The completed days
 * are turned into the current stage once, and the list items and their marks are then set against
 * that stage. Being current is tested by identity, so zubiStageFor has to return an entry of
 * zubiStages itself and not a copy.
 */
import './journey.css';
import { translate } from '@/i18n/translate';
import { type ZubiStage, zubiStageFor, zubiStages } from '@/pet/rules/stages';
import { AiIcon, CheckIcon, LockIcon } from '@/ui/icons';
import { Bar } from './Bar';

/**
 * Caps the bar but not the header: at 130 completed days the bar stays at 100 while the text reads
 * 130.
 */
const LAST_DAY = 100;

/**
 * The identity test comes first, so the comparison of days has two outcomes left: an earlier stage
 * gets the check and a later one the lock.
 */
function StageMark({ stage, current }: { stage: ZubiStage; current: ZubiStage }) {
  if (stage === current) return <AiIcon size={14} />;
  return stage.day < current.day ? <CheckIcon size={14} /> : <LockIcon size={14} />;
}

/** From the egg to day 100. */
export function GrowthJourney({ completedDays }: { completedDays: number }) {
  const current = zubiStageFor(completedDays);
  return (
    <section className="set-card pet-journey" aria-label={translate('Zubi’s growth journey')}>
      <header>
        <p className="pet-eyebrow">{translate('THE ROAD TO SOMETHING LEGENDARY')}</p>
        <h2>{translate('100 days. One extraordinary bond.')}</h2>
        <span>{translate('{0} / 100 days', [completedDays])}</span>
      </header>
      <ol>
        {zubiStages.map((stage) => (
          <li
            key={stage.art}
            aria-current={stage === current ? 'step' : undefined}
            data-later={stage.day > current.day || undefined}
          >
            <img
              src={`/assets/zubi/${stage.art}-thumb-v2.webp`}
              alt={translate('{0} stage', [translate(stage.name)])}
              width={96}
              height={120}
              loading="lazy"
              decoding="async"
              fetchPriority="low"
            />
            <b>
              {translate(stage.name)}
              <StageMark stage={stage} current={current} />
            </b>
            <small>
              {stage.day === 0 ? translate('The beginning') : translate('Day {0}', [stage.day])}
            </small>
          </li>
        ))}
      </ol>
      <Bar
        label={translate('Journey to Mythic')}
        value={Math.min(LAST_DAY, completedDays)}
        max={LAST_DAY}
      />
      <p className="set-detail">
        {translate('Earn a growth day by completing and claiming your daily adventure.')}{' '}
        {translate('Mythic awakens on day 100.')}
      </p>
    </section>
  );
}
