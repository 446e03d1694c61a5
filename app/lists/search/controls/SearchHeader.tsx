/*
 * Draws the search page's header with navigation, the user's chip and a help link built from the
 * current server's base address. The link is left out in demo mode.
 */
import { CircleHelp } from 'lucide-react';
import type { MouseEvent } from 'react';
import { isNative } from '~/core/native/bridge';
import { openExternal } from '~/core/native/links';
import { useDemoMode } from '~/core/pairing/pairingHooks';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';

/** The search page's bar, with a link to the server's own page on search operators. */
export function SearchHeader() {
  const label = useTranslate()('search.help');
  const helpPage = `${useCurrentServerBase()}/search/help`;
  const hasHelpPage = !useDemoMode();
  // In a browser this returns early and the anchor opens its own new tab. In the native app the
  // anchor's default has to be cancelled first, or the click would act on the link as well as hand
  // the address to `openExternal`.
  const openInShell = (event: MouseEvent) => {
    if (!isNative()) return;
    event.preventDefault();
    void openExternal(helpPage);
  };
  return (
    <header className="bar">
      <Nav current="search" under={<BackButton />} />
      {hasHelpPage && (
        <a
          className="icon"
          href={helpPage}
          target="_blank"
          rel="noreferrer"
          title={label}
          aria-label={label}
          data-testid="search-help"
          onClick={openInShell}
        >
          <CircleHelp size="1em" aria-hidden />
        </a>
      )}
      <UserChip compact />
    </header>
  );
}
