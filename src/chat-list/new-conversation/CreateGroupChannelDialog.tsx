export interface CreateGroupChannelDialogProps {
  open: boolean;
  onClose: () => void;
  kind: 'group' | 'channel';
}

export function CreateGroupChannelDialog(_props: CreateGroupChannelDialogProps) {
  return null;
}
