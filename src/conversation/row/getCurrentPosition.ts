import { translate } from '@/i18n/translate';
import type { Position } from './locationMessage';

export interface DevicePosition extends Position {
  /** Metres. */
  accuracy: number;
}

/** Asks the device where it is. What the platform refuses with comes through unchanged. */
export function getCurrentPosition(): Promise<DevicePosition> {
  return new Promise((resolve, reject) => {
    if (!('geolocation' in navigator)) {
      reject(new Error(translate('Geolocation is not supported on this device.')));
      return;
    }
    navigator.geolocation.getCurrentPosition(
      ({ coords }) =>
        resolve({ lat: coords.latitude, lng: coords.longitude, accuracy: coords.accuracy }),
      reject,
      { enableHighAccuracy: true, timeout: 15_000, maximumAge: 10_000 },
    );
  });
}
