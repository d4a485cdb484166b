/*
 * Draws a shared place as a link with an invented street map, a pin and the coordinates.
 * drawStreets derives the lines from latitude and longitude alone, so redrawing the same place
 * gives the same picture without any request.
 */
import { translate } from '@/i18n/translate';
import type { LocationMessage } from '@/messaging/dialogs/locationMessage';
import { ExternalLinkIcon, MapPinIcon, SendIcon } from '@/ui/icons';

/**
 * Units of the viewBox, not pixels: the drawing is stretched to the size of its box.
 */
const WIDTH = 280;
const HEIGHT = 144;

/** Streets that are the same for the same place. No map is loaded: its server would learn who looks where. */
function drawStreets({ lat, lng }: LocationMessage) {
  // The remainder keeps the seed at 0 or above and below 1, as a sine of exactly 1 becomes 0.
  const seed = Math.abs(Math.sin(lat * 12.9898 + lng * 78.233)) % 1;
  return [0, 1, 2, 3, 4].flatMap((t) => {
    // From 14 to below 84. With seed 0, t = 0 gives 14 and t = 1 gives 51. The five steps stay
    // different after the remainder, so each path can be its own key.
    const r = 14 + ((seed * 1000 + t * 37) % 70);
    // For r = 14 this street runs from height 28 at the left edge to 18 at the right.
    return [
      { path: `M0 ${2 * r}L${WIDTH} ${2 * r - 10}`, width: t % 2 ? 2 : 3.5 },
      { path: `M${3.4 * r} 0L${3.4 * r - 14} ${HEIGHT}`, width: t % 2 ? 2 : 3 },
    ];
  });
}

interface LocationCardProps {
  loc: LocationMessage;
  isOwn: boolean;
}

/**
 * A click stops here and does not reach the row. While messages are being selected, the row
 * catches it earlier and the link does not open.
 */
export function LocationCard({ loc, isOwn }: LocationCardProps) {
  const Icon = loc.live ? SendIcon : MapPinIcon;
  return (
    <a
      href={loc.url}
      target="_blank"
      rel="noreferrer noopener"
      className="place-card"
      data-own={isOwn || undefined}
      onClick={(event) => event.stopPropagation()}
    >
      <span className="place-map">
        <svg viewBox={`0 0 ${WIDTH} ${HEIGHT}`} preserveAspectRatio="none" aria-hidden="true">
          <rect className="place-park" y="86" width="120" height="58" />
          <rect className="place-park" x="190" width="90" height="60" />
          <path className="place-water" d="M0 0V30Q140 30 280 36V0Z" />
          {drawStreets(loc).map(({ path, width }) => (
            <path key={path} d={path} strokeWidth={width} />
          ))}
        </svg>
        <span className="place-pin">
          <MapPinIcon size={20} />
        </span>
        {loc.live && <span className="place-live">{translate('LIVE')}</span>}
      </span>
      <span className="place-foot">
        <Icon size={18} />
        <span className="flex-1">
          <b>{loc.live ? translate('Live location') : translate('My location')}</b>
          <bdi dir="ltr">
            {loc.lat.toFixed(5)}, {loc.lng.toFixed(5)}
          </bdi>
        </span>
        <ExternalLinkIcon size={14} className="place-open" />
      </span>
    </a>
  );
}
