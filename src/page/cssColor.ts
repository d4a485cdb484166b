/** A style variable that holds hue, saturation and lightness, in the notation that the programs around the page take. */
export function cssHslVarToHex(name: string): string | null {
  const value = getComputedStyle(document.documentElement).getPropertyValue(name).trim();
  const parts = /^([\d.]+)\s+([\d.]+)%\s+([\d.]+)%$/.exec(value)?.slice(1).map(Number);
  if (parts === undefined || parts.some(Number.isNaN)) return null;
  const [hue = 0, saturation = 0, lightness = 0] = parts;
  const light = lightness / 100;
  const reach = (saturation / 100) * Math.min(light, 1 - light);
  const channel = (offset: number) => {
    const sector = (offset + hue / 30) % 12;
    const part = light - reach * Math.max(-1, Math.min(sector - 3, 9 - sector, 1));
    const byte = Math.round(Math.min(1, Math.max(0, part)) * 255);
    return byte.toString(16).padStart(2, '0');
  };
  return `#${channel(0)}${channel(8)}${channel(4)}`;
}
