/*
 * Tells staff which training services the server offers, from capabilities that the parent has
 * fetched. Without them it says only that availability is not verified; otherwise a headline is
 * followed by one sentence on all four services. The headline needs local or hosted training: a
 * server that can only create datasets still reads as not configured for fine-tuning.
 */
import type { TrainingCapabilities } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { deviceName } from './studioTexts';

/**
 * The four values fill {0} to {3} by position, so their order must follow the sentence. A service
 * that is off shows the server's own code or reason, and "unavailable" when that is empty.
 */
function describeServices({ distillation, local, hosted }: TrainingCapabilities): string {
  const unavailable = translate('unavailable');
  return translate(
    'Dataset creation: {0}. Local training: {1}. Adapter A/B test: {2}. Hosted training: {3}.',
    [
      distillation.available ? translate('available ({0})', [distillation.model]) : unavailable,
      local.available
        ? translate('ready ({0} on {1})', [local.baseModel, deviceName(local.device)])
        : local.code || unavailable,
      local.inferenceConfigured ? translate('configured') : translate('not configured'),
      hosted.enabled ? translate('ready') : hosted.reason || unavailable,
    ],
  );
}

/** What the server can do with examples. */
export function ServiceStatus({ capabilities }: { capabilities: TrainingCapabilities | null }) {
  // Null stands for capabilities that are not there, which is kept apart from a server that
  // answered with everything switched off.
  return (
    <section className="set-card" aria-label={translate('Training service status')}>
      {capabilities === null ? (
        <p>{translate('Training availability could not yet be verified.')}</p>
      ) : (
        <>
          <header>
            <h2>{translate('Model training status')}</h2>
            <p>
              {capabilities.local.available || capabilities.hosted.enabled
                ? translate('A model training service is available.')
                : translate('Model fine-tuning is not configured on this server.')}
            </p>
          </header>
          <p className="text-sm wrap-anywhere">{describeServices(capabilities)}</p>
          <p className="set-detail">
            {translate(
              'Creating or exporting examples does not update model weights. A completed training job creates a separate adapter or fine-tuned model. Dataset tools are admin-only; running shared or paid training also requires the AI permission. Chat AI and the training base model may differ on purpose.',
            )}
          </p>
        </>
      )}
    </section>
  );
}
