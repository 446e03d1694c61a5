/*
 * Mounts the music library with generated songs and times one change of its search text, layout
 * included. The stubbed fetch must be in place before the render, since it delivers the rows.
 * Typing starts once they show and have settled, and afterwards the page and the real fetch are
 * put back.
 */
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { setServerBase } from '~/core/servers/serverBase';
import { LibraryList } from '~/media/library/LibraryList';
import { MediaPageModel } from '~/media/page/MediaPageModel';
import { PageContext } from '~/media/page/mediaContext';
import { MusicPlayer, PlayerContext } from '~/media/player/MusicPlayer';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { compare, type Figure, phone, settle, until } from '../figures';
import { layOut } from '../plainList';
import { typeInto } from '../typeInto';

const words = ['Tide', 'Night', 'Ferry', 'Blue', 'Hour', 'Salt', 'Snö', 'Lagoon', 'Paper', 'Radio', 'Maré'];

/**
 * The words repeat at different lengths, 11, 7, 5 and 9, so the names mix: row 12 is “Night Salt”
 * by “Ferry Trio 12”.
 */
const benchSongs = (count: number) =>
  Array.from({ length: count }, (_, at) => ({
    id: at,
    uri: `yt:${String(at).padStart(11, '0')}`,
    title: `${words[at % 11]} ${words[at % 7]} (Official Audio)`,
    artist: `${words[at % 5]} Trio ${at % 200}`,
    album: `${words[at % 9]} Sessions`,
    at: 1_700_000_000 - at * 600,
  }));

/** Types "night", then deletes it again. At either size, every step leaves more than a screenful of rows. */
const queries = ['n', 'ni', 'nig', 'nigh', 'night', 'nigh', 'nig', 'ni', 'n', ''];

async function typingAmong(count: number): Promise<number> {
  const body = JSON.stringify({ ok: true, items: benchSongs(count) });
  const realFetch = window.fetch;
  // Any other request stays pending for good, so no other answer arrives while typing is timed.
  window.fetch = (address) =>
    new Promise((respond) => String(address).endsWith('/music/recent') && respond(new Response(body)));
  setServerBase('https://bench.test');
  const place = phone();
  const root = createRoot(place);
  root.render(
    <MemoryRouter>
      <PlayerContext value={new MusicPlayer()}>
        <PageContext value={new MediaPageModel()}>
          <InSpeechProvider value>
            <LibraryList kind="music" />
          </InSpeechProvider>
        </PageContext>
      </PlayerContext>
    </MemoryRouter>,
  );
  await until(() => place.querySelector('.media-row') !== null);
  await settle();

  const box = place.querySelector('textarea');
  if (!box) throw new Error('The library has no search box.');
  let typed = 0;
  const run = () => {
    typeInto(box, queries[typed % queries.length] ?? '');
    typed += 1;
    layOut();
  };
  // One reading covers the whole round of ten queries and ends on the empty one, so every reading
  // averages the same steps.
  const work = { run, calls: queries.length };
  // The same work stands on both sides, which gives 40 readings, and the fastest of them is
  // returned.
  const { value, baseline } = await compare('', work, work, 20);
  root.unmount();
  place.remove();
  window.fetch = realFetch;
  return Math.min(value, baseline);
}

/** One typed character in the filter of 5,000 rows, against 500. */
export async function libraryKey(): Promise<Figure[]> {
  // The first measurement ends before the second begins, as both replace window.fetch.
  return [{ name: 'library.key', value: await typingAmong(5_000), unit: 'ms', baseline: await typingAmong(500) }];
}
