import { create } from 'zustand';

/** Where a screen keeps room for the offer to install the app, which would lie on its buttons elsewhere. */
export const useInstallPlace = create<{ place: HTMLElement | null }>(() => ({ place: null }));

/** For `ref`. */
export const setInstallPlace = (place: HTMLElement | null) => useInstallPlace.setState({ place });
