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

/**
 * Whether a reload would bring a newer app than this page, whose missing files may be gone. Fails if it wouldn't bring the
 * app. Some hosts send that with status 404.
 */
async function isOutdated(): Promise<boolean> {
  // Some hosts answer a link with the app only where a page is asked for.
  const answer = await fetch(location.href, { cache: 'reload', headers: { Accept: 'text/html' } });
  const startFile = /\/assets\/start-[\w-]+\.js/.exec(await answer.text())?.[0];
  if (!startFile) throw new Error(`No app at this address: ${answer.status}`);
  return !document.querySelector(`script[src$="${startFile}"]`);
}

/**
 * What is stored survives a reload. A file on its way, an open microphone and what was typed into a sheet don't, and nobody is
 * interrupted while they write or listen. What the browser itself reads aloud shows as playing.
 */
export const canReloadUnasked = () =>
  !isUploading() &&
  !isMicOpen() &&
  !isFollowedByEar() &&
  navigator.mediaSession?.playbackState !== 'playing' &&
  !isTyping() &&
  typedWords().length === 0;

/** Reloads the page once only that can bring what is missing. Returns a function that gives it up. */
export function reloadForPart(): () => void {
  let answersSince: number | undefined;
  const check = async (signal: AbortSignal) => {
    const outdated = await isOutdated().catch((error) => {
      // A reload would lose the page.
      answersSince = undefined;
      throw error;
    });
    answersSince ??= steadyNow();
    const isStuck = steadyNow() - answersSince >= stuckMs;
    const hasReloaded = Date.now() - Number(readTab(reloadedKey)) < leastBetweenReloadsMs;
    if (signal.aborted || hasReloaded || !(outdated || isStuck) || !canReloadUnasked()) return;
    writeTab(reloadedKey, String(Date.now()));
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
