import type { MouseEvent } from 'react';
import { isThreadRef } from '~/core/links/threadLinks';
import { openLink } from '~/core/native/links';
import { isShellFileUrl } from '~/core/native/webAddress';
import { parseUrl } from '~/core/pairing/serverBase';
import { bareDomainPattern } from '~/core/thread/spoken/speakable';
import { showDirectionMarks } from '~/lib/text';
import { isForBrowser } from './ThreadLinkInterceptor';

/** Endings of files. Some are also those of countries. */
const fileEndings =
  'am|bz|cc|cs|cu|db|el|ex|fs|go|gz|hh|hs|jl|js|kt|md|mk|ml|mm|nb|pm|po|ps|py|qt|rb|rs|sh|so|tf|ts|ui|vb|xz';

/** An address anywhere in a label, or a host that is all of it: "bank.com", "bank.de", "www.bank.shop", "bank.shop/login". */
const addressInLabel = new RegExp(
  `https?://[^\\s/?#]+|^(?:${bareDomainPattern}|www\\.\\S+|(?:[\\p{L}\\d-]+\\.)+(?:\\p{L}{2,}/\\S*|(?!(?:${fileEndings})$)\\p{L}{2}(?::\\d+)?))$`,
  'iu',
);

const hostIn = (address: string) => parseUrl(address)?.host.replace(/^www\./, '');

/** What a link shows: its label, unless that names another site than the one that opens. */
export function linkLabel(label: string, target: string): string {
  // Invisible characters and signs around it would hide the address from the pattern, but not from the reader.
  const seen = label.normalize('NFKC').replace(/\p{Cf}|^[^\p{L}\p{N}]+|[^\p{L}\p{N}/]+$/gu, '');
  const [address] = addressInLabel.exec(seen) ?? [];
  const named = address && hostIn(/^https?:/i.test(address) ? address : `https://${address}`);
  return showDirectionMarks(address && named !== hostIn(target) ? target : label);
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
