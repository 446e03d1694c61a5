/*
 * Shows one server's music log as a page and gives the shell a short summary of it. The limit in
 * state drives the load: it starts at 100, and one press of the key raises it to 500, which
 * fetches the whole list again instead of appending to it.
 */
import { useState } from 'react';
import { useHeldServer } from '~/core/net/routing/byServer';
import { formatDayTime, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { joinSummary, listSummary, usePageContext } from '~/shell/ask/pageInView';
import { SubPage } from '~/shell/nav/SubPage';
import { Key } from '~/shell/ui/Key';
import { replyServer, speech } from '~/speech/store/speech';
import { useMusicEventLabels } from './entryTexts';
import { loadMusicLog } from './loadMusicLog';
import { MusicLogList } from './MusicLogList';

const firstLimit = 100;
const longLimit = 500;
const summarised = 5;

/** Everything that played around the replies that a server read aloud, newest first: the one followed when it opened. */
export function MusicLogPage() {
  const t = useTranslate();
  const labels = useMusicEventLabels();
  const [limit, setLimit] = useState(firstLimit);
  const server = useHeldServer(replyServer(speech.state.get()));
  // The key below needs at least 100 items to stay up, so the earlier ones must remain while the
  // longer load runs.
  const log = useLoad([limit], (signal) => loadMusicLog(server, { limit }, signal), { keepPrevious: true });
  const items = log.data ?? [];

  const lines = items.map(
    (entry) => `${labels.kind(entry)}: ${labels.song(entry)} (${formatDayTime(entry.started_at)})`,
  );
  usePageContext({ label: t('musicLog.title'), summary: joinSummary(listSummary(lines, summarised)) });

  // True only during the longer load. When that ends the key goes, even if 500 entries came back:
  // there is no third size.
  const loadingMore = limit === longLimit && log.loading;
  return (
    <SubPage title={t('musicLog.title')} className="music-log-page">
      <p className="hint">{t('musicLog.note')}</p>
      <MusicLogList log={log} />
      {items.length >= firstLimit && (limit === firstLimit || loadingMore) && (
        <Key busy={loadingMore} onClick={() => setLimit(longLimit)}>
          {t('musicLog.more')}
        </Key>
      )}
    </SubPage>
  );
}
