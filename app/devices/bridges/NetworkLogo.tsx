/*
 * Draws a chat network's mark as inline SVG in that network's colour, or a square badge with one
 * letter where no mark is on hand. The id goes through the alias table before the logo table. If
 * that finds nothing, the id as it was given picks the badge's colour.
 */
import discord from 'simple-icons/icons/discord.svg?raw';
import googleMessages from 'simple-icons/icons/googlemessages.svg?raw';
import instagram from 'simple-icons/icons/instagram.svg?raw';
import messenger from 'simple-icons/icons/messenger.svg?raw';
import signal from 'simple-icons/icons/signal.svg?raw';
import telegram from 'simple-icons/icons/telegram.svg?raw';
import whatsapp from 'simple-icons/icons/whatsapp.svg?raw';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';

const networkLogos: Record<string, { color: string; svg: string }> = {
  meta: { color: '#0866FF', svg: messenger },
  instagram: { color: '#FF0069', svg: instagram },
  whatsapp: { color: '#25D366', svg: whatsapp },
  gmessages: { color: '#1A73E8', svg: googleMessages },
  telegram: { color: '#26A5E4', svg: telegram },
  discord: { color: '#5865F2', svg: discord },
  signal: { color: '#3B45FD', svg: signal },
};

/**
 * The values must be keys of the logo table, because an alias is followed only once.
 */
const networkLogoAliases: Record<string, string> = { messenger: 'meta', facebook: 'meta', googlemessages: 'gmessages' };
const letterBadgeColors: Record<string, string> = { slack: '#611F69', teams: '#4B53BC', msteams: '#4B53BC' };

/** Each mark is a single path in a box of 24 by 24. */
const pathOf = (svg: string) => / d="([^"]+)"/.exec(svg)?.[1];

/** A chat network's mark, or its initial where there is none. */
export function NetworkLogo({ id, name, size = 22 }: { id: string; name: string; size?: number }) {
  // The id 'facebook' turns into 'meta' and so gets the messenger mark; an id without an alias is
  // looked up as it stands.
  const logo = own(networkLogos, own(networkLogoAliases, id) ?? id);
  // An empty name gives way to the id, here and for the badge's letter. The spread further down
  // takes a whole code point, so an emoji at the start is not cut in half.
  const label = name || id;
  if (logo) {
    return (
      <svg role="img" aria-label={label} width={size} height={size} viewBox="0 0 24 24" fill={logo.color}>
        <path d={pathOf(logo.svg)} />
      </svg>
    );
  }
  // An id with no entry gets neither a background nor the 'branded' class.
  const background = own(letterBadgeColors, id);
  return (
    <span
      className={classNames('network-letter', background && 'branded')}
      role="img"
      aria-label={label}
      style={{ width: size, height: size, fontSize: size * 0.6, background }}
    >
      {[...label][0]?.toUpperCase()}
    </span>
  );
}
