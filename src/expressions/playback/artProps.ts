export interface ArtProps {
  url: string;
  poster: string | undefined;
  animated: boolean;
  /** The art may move at the moment. */
  active: boolean;
  replay: number;
  label: string;
  onError: (() => void) | undefined;
}
