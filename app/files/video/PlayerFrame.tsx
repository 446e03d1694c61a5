import type { ComponentProps } from 'react';
import { parseUrl } from '~/core/servers/serverBase';

/** All that a player needs, such as signing in. Left out is moving the app's own page to another address. */
const permissions = [
  'allow-scripts',
  'allow-forms',
  'allow-popups',
  'allow-popups-to-escape-sandbox',
  'allow-presentation',
  'allow-orientation-lock',
  'allow-storage-access-by-user-activation',
].join(' ');

interface PlayerFrameProps extends ComponentProps<'iframe'> {
  src: string;
  title: string;
}

/** Another site's player. Should a server name a page of the app instead, that opens without the app's storage. */
export const PlayerFrame = ({ src, title, ...props }: PlayerFrameProps) => (
  <iframe
    // A frame whose address changes would add a history entry; a new frame does not.
    key={src}
    src={src}
    title={title}
    sandbox={parseUrl(src)?.origin === location.origin ? permissions : `${permissions} allow-same-origin`}
    allow="autoplay; encrypted-media; picture-in-picture; fullscreen"
    referrerPolicy="strict-origin-when-cross-origin"
    {...props}
  />
);
