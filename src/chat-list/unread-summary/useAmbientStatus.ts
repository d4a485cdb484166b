/*
 * Asks AI for a short status line and gives it to the component, or null while AI is off or has
 * nothing to say. The watcher puts each device context into a ref and its key into state. A new
 * key makes a new query, which reads the ref when it runs.
 */
import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { useAiMode } from '@/ai/useAiMode';
import type { DeviceContext } from '@/contract/ai';
import { getLocale, useLanguage } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { contextKey, watchDeviceContext } from './deviceContext';

const LONGEST_STATUS = 80;

function statusFrom(text: unknown): string | null {
  // Blanks alone give null, as does anything but a string; 100 characters are cut to 80.
  return typeof text === 'string' ? text.trim().slice(0, LONGEST_STATUS) || null : null;
}

/** A line about the moment for the head of the list, at most 80 characters long. */
export function useAmbientStatus(): string | null {
  useLanguage();
  const locale = getLocale();
  const { online, checkingGrant } = useAiMode();
  // Battery, time and what plays stay here until the account has agreed to AI.
  const hasConsent = useAiSettingsStore(
    ({ enabled, accountPolicyLoaded, accountConsentVersion }) =>
      enabled && accountPolicyLoaded && accountConsentVersion !== null,
  );
  const isOn = hasConsent && online && !checkingGrant;
  // Kept outside state: a context with an unchanged key waits here for the next request without
  // starting one.
  const device = useRef<DeviceContext | null>(null);
  const [key, setKey] = useState<string | null>(null);

  useEffect(() => {
    if (!isOn) return;
    return watchDeviceContext((context) => {
      device.current = context;
      setKey(contextKey(context));
    });
  }, [isOn]);

  const { data } = useQuery({
    queryKey: ['ai', 'ambient', 'remote', locale, key],
    queryFn: async ({ signal }) => {
      const { requestAiModules } = await import('@/ai/aiClient');
      const deviceContext = device.current ?? undefined;
      const request = { modules: ['ambient'], locale, deviceContext } as const;
      return statusFrom((await requestAiModules(request, signal)).ambient_module?.status_text);
    },
    enabled: isOn && key !== null,
    staleTime: 1_800_000,
    retry: false,
  });
  // A disabled query still returns its cached data, so `isOn` has to hide it here.
  return (isOn && data) || null;
}
