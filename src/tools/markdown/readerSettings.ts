import { createContext, type ReactNode, useContext } from 'react';

export interface ReaderSettings {
  isDocument: boolean;
  allowRemoteImages: boolean;
  onSourceClick?: ((messageId: number) => void) | undefined;
  sourceIds?: ReadonlySet<number> | undefined;
  renderLink?: RenderLink | undefined;
}

/** What stands for a link of the text; null leaves it a link. */
export type RenderLink = (address: string, text: string) => ReactNode;

export const ReaderSettingsContext = createContext<ReaderSettings>({
  isDocument: false,
  allowRemoteImages: false,
});

export const useReaderSettings = () => useContext(ReaderSettingsContext);
