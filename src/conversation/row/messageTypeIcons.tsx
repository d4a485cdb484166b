import type { MessageType } from '@/contract/messages';
import {
  FileTextIcon,
  type IconComponent,
  ImageIcon,
  MapPinIcon,
  MicIcon,
  MusicIcon,
  VideoIcon,
} from '@/ui/icons';

/** What stands beside the quote of such a message, 15 px large. */
export const messageTypeIcons: Partial<Record<MessageType | 'location', IconComponent>> = {
  image: ImageIcon,
  video: VideoIcon,
  video_message: VideoIcon,
  voice: MicIcon,
  audio: MusicIcon,
  file: FileTextIcon,
  location: MapPinIcon,
};
