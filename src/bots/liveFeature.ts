import { lazy } from 'react';
import { showInAssistant } from '@/conversation/assistant/workspaces';
import { text } from '@/i18n/text';

showInAssistant('bots', {
  View: lazy(async () => ({ default: (await import('./home/BotWorkspace')).BotWorkspace })),
  opening: text('Opening bots…'),
});
