/*
 * Searches for practices that are not necessarily in the catalogue yet, and lets the user save or
 * play a result. The typed words are trimmed and left to settle before they start a search;
 * without usable words the given style is searched for instead. Style names that come with an
 * answer are reported upwards through `onStyles`. Saving and playing share one action queue, and
 * playing an unsaved result saves it first.
 */
import { useState } from 'react';
import { addPractice, discoverPractice, type FoundPractice, playPracticeItem } from '~/core/api/media/practice';
import { youtubeWatchUrl } from '~/files/video/videoLinks';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSettled } from '~/lib/clock';
import { dotted } from '~/lib/text';
import { usePracticeCatalog } from '~/media/page/mediaContext';
import { useMediaRefresh } from '~/media/player/MusicPlayer';
import { practiceItemForLink } from '~/media/practice/practiceItems';
import { MediaRow, MediaRows } from '~/media/ui/lists/MediaRow';
import { minSearchLength, searchDelayMs } from '~/media/ui/lists/search';
import { MediaArt } from '~/media/ui/MediaArt';
import { useActionQueue } from '~/media/ui/useActionQueue';
import { Button } from '~/shell/ui/Button';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';

interface PracticeFindProps {
  words: string;
  /** What is searched for while there are no words. */
  style: string;
  onStyles: (names: string[]) => void;
}

/** Searches the video site for practices, and saves or plays what it finds. */
export function PracticeFind({ words, style, onStyles }: PracticeFindProps) {
  const t = useTranslate();
  const refreshPlayer = useMediaRefresh();
  // `list` is the current catalogue, used to recognise results that are saved already, and `take`
  // receives the answer to a save.
  const { list, take } = usePracticeCatalog();
  const saving = useActionQueue();
  const [note, setNote] = useState<string>();
  const settled = useSettled(words.trim(), searchDelayMs);
  // Text that is too short counts as no words at all, so one or two stray letters fall back to the
  // style instead of starting a poor search, whenever the minimum is longer than that.
  const q = settled.length >= minSearchLength ? settled : '';
  // Measured on the words as typed, not on the settled ones, so the hints follow the keyboard at
  // once while the search itself waits for the delay.
  const hasWords = words.trim().length >= minSearchLength;
  // Words win over the style, and the key is null when there is neither, which holds back a
  // request with nothing to look for. Both values are in the key, so changing either one starts a
  // new search.
  const found = useLoad(q || style ? [q, style] : null, async (signal) => {
    const { items, styles } = await discoverPractice(q ? { q } : { style }, signal);
    onStyles(styles);
    return items;
  });
  // The answer to a search may be older than the list.
  const items = found.data?.map((item) => ({
    ...item,
    saved: item.saved || Boolean(practiceItemForLink(list, youtubeWatchUrl(item.youtube_id))),
  }));

  // Both buttons of a row end up here. The id names the job in the queue, which is how the row and
  // its keys know that they are waiting.
  const save = ({ id, title, youtube_id, saved }: FoundPractice, play: boolean) =>
    saving.run(
      String(id),
      async () => {
        // Removes the note about the previous action, so that an old success is not shown beside a
        // new error.
        setNote(undefined);
        // Skipped for a result that is saved already, so playing it again does not add it a second
        // time.
        if (!saved) {
          await take(addPractice({ url: youtubeWatchUrl(youtube_id), title }));
          // Marks the row in the loaded answer, so its key changes right after the save without
          // another search.
          found.setData((items) => items.map((item) => (item.id === id ? { ...item, saved: true } : item)));
        }
        // Runs after the save has been awaited, so a failed save stops here and nothing is played.
        // The player is refreshed once the request to play has succeeded.
        if (play) await playPracticeItem(id).then(refreshPlayer);
        setNote(t(play ? 'media.discoverPlaying' : 'media.practiceFindSaved', { title }));
      },
      title,
    );

  return (
    <div className="practice-view" data-testid="practice-find">
      {!style && !hasWords && <p className="load-state">{t('media.practiceFindHint')}</p>}
      {style && hasWords && <p className="hint">{t('media.practiceFindWords')}</p>}
      <ActionNote of={{ error: saving.error, note }} testId="practice-find-note" />
      <LoadState of={found} empty={found.data?.length === 0 && t('media.discoverNone')} typed={q} />
      <MediaRows>
        {items?.map((item) => (
          <MediaRow
            key={item.id}
            testId="practice-find-row"
            on={saving.isQueued(String(item.id))}
            art={<MediaArt src={item.art} kind="practice" shape="wide" />}
            title={item.title}
            titleKey={{
              'aria-label': t('media.discoverPlay', { title: item.title }),
              waits: saving.isQueued(String(item.id)),
              onClick: () => save(item, true),
            }}
            sub={dotted(
              item.channel,
              item.duration_s && t('media.practiceMinutes', { m: Math.round(item.duration_s / 60) }),
            )}
          >
            <Button
              className={item.saved ? 'pill on' : 'pill'}
              aria-pressed={item.saved}
              disabled={item.saved}
              waits={saving.isQueued(String(item.id))}
              data-testid="practice-find-save"
              onClick={() => save(item, false)}
            >
              {t(item.saved ? 'media.practiceFindSavedKey' : 'media.practiceFindSave')}
            </Button>
          </MediaRow>
        ))}
      </MediaRows>
    </div>
  );
}
