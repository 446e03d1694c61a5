import { useEffect } from 'react';
import { isUploading } from '~/core/api/files/uploads';
import { isMicOpen } from '~/core/native/micOpen';
import { codeRetryMs, missingParts } from '~/lib/async/lazyPart';
import { startPoller } from '~/lib/async/poller';
import { isFollowedByEar } from '~/lib/dom/visibility';
import { readTab, writeTab } from '~/lib/storage';
import { useStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';
import { isTyping, typedWords } from '~/shell/overlay/uncoverPage';

/** A part that is still missing after the site has answered for this long comes only with a reload. */
const stuckMs = 2 * codeRetryMs;
/** A reload may not bring it either. */
const leastBetweenReloadsMs = 600_000;
const reloadedKey = 'mivora.reloadedForPart';

const startFiles = (page: Document) =>
  [...page.querySelectorAll('script[type="module"][src]')].map((script) => script.getAttribute('src'));

/**
 * Whether the app has been updated since this page was loaded. The files that this one still needs may be gone. Fails if
 * the site doesn't answer with the app.
 */
async function isOutdated(): Promise<boolean> {
  const answer = await fetch('/', { cache: 'reload' });
  const known = startFiles(document);
  const newest = startFiles(new DOMParser().parseFromString(await answer.text(), 'text/html'));
  if (!answer.ok || newest.length === 0) throw new Error(`No app at this address: ${answer.status}`);
  return newest.some((file) => !known.includes(file));
}

/**
 * What is stored survives a reload. A file on its way, an open microphone and what was typed into a sheet don't, and nobody is
 * interrupted while they write or follow something by ear.
 */
export const canReloadUnasked = () =>
  !isUploading() && !isMicOpen() && !isFollowedByEar() && !isTyping() && typedWords().length === 0;

/** Reloads the page once only that can bring what is missing. Returns a function that gives it up. */
function reloadForPart(): () => void {
  let answersSince: number | undefined;
  const check = async (signal: AbortSignal) => {
    const outdated = await isOutdated().catch((error) => {
      // A reload would lose the page.
      answersSince = undefined;
      throw error;
    });
    answersSince ??= steadyNow();
    const isStuck =
      steadyNow() - answersSince >= stuckMs && Date.now() - Number(readTab(reloadedKey)) >= leastBetweenReloadsMs;
    if (signal.aborted || !(outdated || isStuck) || !canReloadUnasked()) return;
    if (isStuck) writeTab(reloadedKey, String(Date.now()));
    location.reload();
  };
  return startPoller(check, () => codeRetryMs).stop;
}

/**
 * For the root: reloads the page while a part of it is missing, at once after an update, and otherwise if the part doesn't
 * come by itself. Firefox, and Chrome up to 153, never ask again for code that has failed.
 */
export function useReloadForParts(): void {
  const isMissing = useStore(missingParts, (count) => count > 0);
  useEffect(() => (isMissing ? reloadForPart() : undefined), [isMissing]);
}
