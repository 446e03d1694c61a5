/*
 * Gives each stories site one of two forms: a slot over which the shell draws the site's own tray,
 * or a key in a foldable row. `trayOf` decides for both lists, so a site is never in the two at
 * once. Slots report back through `noteState`, and a failure state moves the site from its slot to
 * the row, where its entry offers to reveal what loaded.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useSignedInSites } from '~/core/native/sites/readIt';
import { hideTray, revealTray, storiesTrayAvailable } from '~/core/native/sites/storiesTray';
import { useTranslate } from '~/i18n/runtime';
import { storedFlag, useStore } from '~/lib/store';
import { useBarsHidden } from '~/shell/bars/bars';
import { Key } from '~/shell/ui/Key';
import { StoriesSlot } from './StoriesSlot';
import {
  openStories,
  refreshStoriesSignIns,
  type StoriesSite,
  setWall,
  storiesSites,
  walledSites,
} from './storiesSites';
import './stories.css';

interface StoryEntryProps {
  /**
   * Changes only the wording and the data attribute: a press calls `openStories` whether signed in
   * or not.
   */
  entry: StoriesSite;
  signedIn: boolean;
  /** The shell could not draw the site's own tray. */
  trayFailed: boolean;
}

/** A key that opens one site's stories, with the ways on when they did not open. */
function StoryEntry({ entry, signedIn, trayFailed }: StoryEntryProps) {
  const t = useTranslate();
  // `openOutside` is a translation key, and the link outside appears only if the site has one and
  // is walled.
  const { site, mark, openOutside } = entry;
  const walled = useStore(walledSites, (sites) => sites.includes(site));
  const label = t(entry.label);
  // Translated here because both `openStories` and `revealTray` take the finished text.
  const done = t('chats.storiesDone');
  return (
    <div className="story-entry" data-testid="story-entry" data-site={site} data-signed-in={signedIn ? '1' : '0'}>
      <button
        type="button"
        className="story-open"
        aria-label={signedIn ? undefined : t('common.labelled', { label, value: t('chats.storiesSignIn') })}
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

const rowFolded = storedFlag('mivora.stories.folded');
/**
 * The states that take a slot away. `StoriesSlot` reports `error` itself when `showTray` rejects;
 * other states reach it as tray events.
 */
const failureStates = ['missing', 'wall', 'error'];

/** Each site's stories: its own tray where the shell can draw that, else a key that opens them. */
export function Stories() {
  const t = useTranslate();
  const folded = useStore(rowFolded);
  const barsHidden = useBarsHidden();
  const signedIn = useSignedInSites();
  // Passed as an initializer, so it is asked once per mount and the answer holds until the row
  // goes.
  const [canDrawTray] = useState(storiesTrayAvailable);
  // They are forgotten with the row, so that a tray that failed is tried again next time.
  const [trayStates, setTrayStates] = useState<Record<string, string>>({});
  // `void` drops the result, since React would take a returned value for a cleanup function.
  useEffect(() => void refreshStoriesSignIns(), []);
  // Returns `hideTray` as the cleanup and does not call it now. A slot whose tray failed leaves it
  // loaded for the reveal key, so this is what hides it when the whole row goes.
  useEffect(() => (canDrawTray ? hideTray : undefined), [canDrawTray]);

  // A site that has reported nothing counts as loading, not failed, so its slot gets a first try.
  const stateOf = (site: string) => trayStates[site] ?? 'loading';
  const hasFailed = (site: string) => failureStates.includes(stateOf(site));
  // Yields the site's tray, or a falsy value once a condition fails. A signed-in site in state
  // `wall` gives false here and true from `hasFailed`, so it becomes an entry with the reveal key.
  // A signed-out site becomes an entry without it.
  const trayOf = ({ site, tray }: StoriesSite) => canDrawTray && signedIn.includes(site) && !hasFailed(site) && tray;
  const noteState = (site: string, state: string) => {
    // Builds on the latest states, so that two sites reporting before the next render don't
    // overwrite each other.
    setTrayStates((states) => ({ ...states, [site]: state }));
    // `trayStates` ends with this component, so a wall is also noted through `setWall`.
    if (state === 'wall') setWall(site, true);
  };

  // The slots stand outside the row's section and are only hidden while it is folded. Unmounting
  // them would run their cleanup and hide the tray, and unfolding would have to show it afresh.
  return (
    <>
      {storiesSites.map((entry) => {
        const { site, label } = entry;
        const tray = trayOf(entry);
        return (
          tray && (
            <StoriesSlot
              key={site}
              {...tray}
              site={site}
              label={t(label)}
              hidden={folded || barsHidden}
              state={stateOf(site)}
              onState={(state) => noteState(site, state)}
            />
          )
        );
      })}
      {!barsHidden && folded && (
        <Key
          look="quiet"
          className="stories-folded"
          aria-expanded={false}
          data-testid="stories-folded"
          onClick={() => rowFolded.set(false)}
        >
          {t('chats.stories')} <ChevronDown size="1em" aria-hidden />
        </Key>
      )}
      {!barsHidden && !folded && (
        <section className="stories-row" aria-label={t('chats.stories')} data-testid="stories-row">
          {storiesSites
            .filter((entry) => !trayOf(entry))
            .map((entry) => (
              <StoryEntry
                key={entry.site}
                entry={entry}
                signedIn={signedIn.includes(entry.site)}
                trayFailed={hasFailed(entry.site)}
              />
            ))}
          <Key
            look="icon"
            aria-label={t('chats.storiesFold')}
            aria-expanded
            data-testid="stories-fold"
            onClick={() => rowFolded.set(true)}
          >
            <ChevronUp size="1em" aria-hidden />
          </Key>
        </section>
      )}
    </>
  );
}
