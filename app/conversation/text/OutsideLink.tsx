import type { MouseEvent } from 'react';
import { openLink } from '~/core/native/links';
import { isShellFileUrl } from '~/core/native/webAddress';
import { isThreadRef } from '~/core/net/links/threadLinks';
import { parseUrl } from '~/core/servers/serverBase';
import { hostPattern } from '~/core/thread/spoken/speakable';
import { showDirectionMarks } from '~/lib/text';
import { isForBrowser } from './ThreadLinkInterceptor';

/** Endings of files. Some are also those of countries. */
const fileEndings =
  'am|bz|cc|cs|cu|db|el|ex|fs|go|gz|hh|hs|jl|js|kt|md|mk|ml|mm|nb|pm|po|ps|py|qt|rb|rs|sh|so|tf|ts|ui|vb|xz';

/** "https://bank.shop", "www.bank.shop", "bank.com" and "bank.de" anywhere in a label, or "bank.shop/login" as all of it. */
const addressInLabel = new RegExp(
  [
    'https?://[^\\s/?#]+',
    'www(?:\\.[\\p{L}\\d-]+)+',
    hostPattern,
    `(?<![\\p{L}\\d@/._-])(?:[\\p{L}\\d-]+\\.)+(?!(?:${fileEndings})(?!\\p{L}))\\p{L}{2}(?![\\p{L}\\d_-]|\\.[\\p{L}\\d])`,
    '^(?:[\\p{L}\\d-]+\\.)+\\p{L}{2,}/\\S*$',
  ].join('|'),
  'iu',
);

const hostIn = (address: string) => parseUrl(address)?.host.replace(/^www\./, '');

/** What a link shows: its label, and where it leads if the label names another site. */
export function linkLabel(label: string, target: string): string {
  // Invisible characters and signs around it would hide the address from the pattern, but not from the reader.
  const seen = label.normalize('NFKC').replace(/\p{Cf}|^[^\p{L}\p{N}]+|[^\p{L}\p{N}/]+$/gu, '');
  const [address] = addressInLabel.exec(seen) ?? [];
  const named = address && hostIn(/^https?:/i.test(address) ? address : `https://${address}`);
  const host = hostIn(target);
  if (!address || named === host) return showDirectionMarks(label);
  if (!/\s/.test(seen)) return showDirectionMarks(target);
  return showDirectionMarks(host ? `${label} (${host})` : label);
}

interface OutsideLinkProps {
  /** An address whose scheme the caller has checked. */
  to: string;
  className?: string;
  children: string;
}

/** A link out of the app. Links to threads look the same, and the app opens those itself. */
export function OutsideLink({ to, className = 'msg-link', children }: OutsideLinkProps) {
  // The browser follows the address itself after a middle click or a long press.
  if (isShellFileUrl(to)) return children;
  const open = (event: MouseEvent) => {
    if (isForBrowser(event) || isThreadRef(to) || !/^(https?|mailto):/i.test(to)) return;
    event.preventDefault();
    openLink(to);
  };
  return (
    <a className={className} href={to} target="_blank" rel="noreferrer" onClick={open}>
      {linkLabel(children, to)}
    </a>
  );
}
