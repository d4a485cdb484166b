import { createContext } from 'react';

/**
 * Where somebody goes on who has done something in a dialog. Called when it opens; what that returns is called when it
 * closes, and gives the element to focus, or null for the dialog's opener.
 */
export const AfterDialog = createContext<() => () => HTMLElement | null>(() => () => null);
