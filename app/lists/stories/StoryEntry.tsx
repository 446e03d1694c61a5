/*
 * Draws one site's key and, below it, the other ways to its stories. A failed tray adds a key that
 * reveals what loaded; a walled site adds a note, and a link outside if it has a text for one. The
 * component holds no state of its own: the wall comes from a shared store, the rest from props.
 */
import { revealTray } from '~/core/native/sites/storiesTray';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import type { StoriesSite } from './storiesSites';
import { openStories, walledSites } from './storyWalls';

interface StoryEntryProps {
  entry: StoriesSite;
  /**
   * Independent of the wall: an entry can show the reveal key, the link outside, both or neither.
   */
  signedIn: boolean;
  /** The shell could not draw the site's own tray. */
  trayFailed: boolean;
}

/** A key that opens one site's stories, with the ways on when they did not open. */
export function StoryEntry({ entry, signedIn, trayFailed }: StoryEntryProps) {
  const t = useTranslate();
  const { site, mark, openOutside } = entry;
  const walled = useStore(walledSites, (sites) => sites.includes(site));
  // Signed out, this joins the sign-in text in the button's `aria-label`. Signed in, that
  // attribute is left off and the button's content names it.
  const label = t(entry.label);
  const done = t('chats.storiesDone');
  return (
    <div className="story-entry" data-testid="story-entry" data-site={site} data-signed-in={signedIn ? '1' : '0'}>
      <button
        type="button"
        className="story-open"
        aria-label={signedIn ? undefined : `${label}: ${t('chats.storiesSignIn')}`}
        data-testid="story-open"
        onClick={() => openStories(entry, done)}
      >
        <span className="story-ring" aria-hidden>
          {mark}
        </span>
        <span>
          {label}
          {!signedIn && <small data-testid="story-signin">{t('chats.storiesSignIn')}</small>}
          {walled && <small data-testid="story-wall">{t('chats.storiesWall')}</small>}
        </span>
      </button>
      {trayFailed && (
        <Key look="link" data-testid="story-show-loaded" onClick={() => revealTray(done)}>
          {t('chats.storiesShowLoaded')}
        </Key>
      )}
      {walled && openOutside && (
        <a className="link" href={entry.storiesPage} target="_blank" rel="noreferrer" data-testid="story-open-app">
          {t(openOutside)}
        </a>
      )}
    </div>
  );
}
