import { createContext, useContext } from 'react';

export interface ReaderSettings {
  isDocument: boolean;
  allowRemoteImages: boolean;
  onSourceClick?: ((messageId: number) => void) | undefined;
}

export const ReaderSettingsContext = createContext<ReaderSettings>({
  isDocument: false,
  allowRemoteImages: false,
});

export const useReaderSettings = () => useContext(ReaderSettingsContext);
