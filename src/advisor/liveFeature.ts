import { lazy } from 'react';
import { showInAssistant } from '@/conversation/assistant/workspaces';
import { text } from '@/i18n/text';

showInAssistant('advisor', {
  View: lazy(() => import('./workspace/ExecutiveAdvisor')),
  opening: text('Loading advisor…'),
});
