/*
 * Lists other recordings of a song inside the About sheet, each with a key to play it and, where
 * the page offers one, a key to start a radio from it. The hook holds the open state and the load,
 * so its caller can draw the toggle elsewhere and hand `versions` to the component. Both row
 * actions go through `leave`, which closes the sheet before the action runs.
 */
import { useState } from 'react';
import { fetchSongVersions } from '~/core/api/media/musicCatalog';
import { formatClock } from '~/i18n/formatClock';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { useLibraryActions } from '~/media/page/mediaContext';
import { MediaRow, MediaRows } from '~/media/ui/lists/MediaRow';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { RadioIcon } from '~/speech/song/songIcons';
import type { AboutItem } from './aboutItem';

const kinds = [
  'acoustic',
  'cover',
  'demo',
  'extended',
  'instrumental',
  'karaoke',
  'live',
  'original',
  'remaster',
  'remix',
  'slowed',
] as const;

/**
 * Finding the kind in the list narrows a plain string to the literals that have a text key. A kind
 * outside the list is shown as it came.
 */
function kindLabel(t: Translate, kind: string): string {
  const known = kinds.find((one) => one === kind);
  return known ? t(`media.versionKind.${known}`) : kind;
}

/** The other recordings of a song. They are asked for at the first opening, and again only after a failure. */
export function useSongVersions({ uri = '', title }: AboutItem) {
  // Undefined until the first press, then true or false. The load key tests for undefined rather
  // than false, so closing the section keeps the key, and a later opening can use the same list.
  const [open, setOpen] = useState<boolean>();
  const versions = useLoad(open === undefined ? null : [uri, title], (signal) => fetchSongVersions(uri, title, signal));
  const toggle = () => {
    // `open` still holds the value before this press, so the retry happens on the way to open and
    // not when closing.
    if (!open && versions.error) versions.reload();
    setOpen(!open);
  };
  return { open: open === true, toggle, versions };
}

interface SongVersionsProps {
  versions: ReturnType<typeof useSongVersions>['versions'];
  /** Closes the sheet and then runs an action. */
  leave: (action: () => void) => void;
}

export function SongVersions({ versions, leave }: SongVersionsProps) {
  const t = useTranslate();
  const { onPlay, onRadio } = useLibraryActions();
  return (
    <section data-testid="media-about-versions">
      <h3 className="media-heading">{t('media.versions')}</h3>
      <LoadState
        of={versions}
        loadingText={t('media.versionsLoading')}
        errorText={(error) => t('media.failed', { error })}
        empty={versions.data?.versions.length === 0 && t('media.versionsNone')}
      />
      <MediaRows>
        {versions.data?.versions.map(({ id, uri, title, kind, channel, duration_s }) => (
          <MediaRow
            key={id}
            title={title}
            titleKey={{ 'aria-label': t('media.versionsPlay', { title }), onClick: () => leave(() => onPlay({ uri })) }}
            sub={dotted(kindLabel(t, kind), channel, duration_s && formatClock(Math.floor(duration_s)))}
          >
            {onRadio && (
              <Key
                look="icon"
                aria-label={t('media.versionsRadio', { title })}
                onClick={() => leave(() => onRadio({ uri }))}
              >
                <RadioIcon />
              </Key>
            )}
          </MediaRow>
        ))}
      </MediaRows>
    </section>
  );
}
