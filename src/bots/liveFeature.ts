/*
 * Registers the bots workspace with the assistant and loads its component through a dynamic
 * import.
 */
import { showInAssistant } from '@/conversation/assistant/workspaces';
import { text } from '@/i18n/text';
import { lazyPart } from '@/ui/overlays/lazyPart';

showInAssistant('bots', {
  View: lazyPart(async () => ({ default: (await import('./home/BotWorkspace')).BotWorkspace })),
  opening: text('Opening bots…'),
});
