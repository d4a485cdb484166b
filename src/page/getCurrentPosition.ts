import { translate } from '@/i18n/translate';

interface DevicePosition {
  lat: number;
  lng: number;
  /** Metres. */
  accuracy: number;
}

/**
 * Asks the device where it is. What the platform refuses with comes through unchanged. A position that it knows already
 * serves when it is no older than `maximumAge` milliseconds.
 */
export function getCurrentPosition(maximumAge = 10_000): Promise<DevicePosition> {
  return new Promise((resolve, reject) => {
    if (!('geolocation' in navigator)) {
      reject(new Error(translate('Geolocation is not supported on this device.')));
      return;
    }
    navigator.geolocation.getCurrentPosition(
      ({ coords }) =>
        resolve({ lat: coords.latitude, lng: coords.longitude, accuracy: coords.accuracy }),
      reject,
      { enableHighAccuracy: true, timeout: 15_000, maximumAge },
    );
  });
}
