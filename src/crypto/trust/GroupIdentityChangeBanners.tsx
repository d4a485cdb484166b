/**
 * Renders nothing for any group, whether or not it is enabled.
 */
interface GroupIdentityChangeBannersProps {
  dialogId: number;
  myUserId: number | null;
  enabled: boolean;
}

export function GroupIdentityChangeBanners(_props: GroupIdentityChangeBannersProps) {
  return null;
}
