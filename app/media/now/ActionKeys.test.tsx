/*
 * Renders the keys with a real `MusicPlayer` on a fixed state, then checks the timer's text and
 * what a press on the DJ key does to the radio key.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { practiceCatalog } from '~/core/api/media/practice';
import { MediaPageModel } from '~/media/page/MediaPageModel';
import { PageContext, PracticeContext } from '~/media/page/mediaContext';
import { MusicPlayer, PlayerContext } from '~/media/player/MusicPlayer';
import { musicState } from '~/media/player/testMusic';
import { render } from '~/shell/ui/render';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { ActionKeys } from './ActionKeys';

const key = (name: string | RegExp) => page.getByRole('button', { name });

test('the keys show how long the sleep timer still runs, and that the DJ starts the radio', async () => {
  const radio = { on: false, available: true, next: [], more: 0, kind: '', note: '' };
  const state = musicState({ media_id: 'NightFerry_' }, { radio });
  // The action never settles, so the press stays under way and the '…' can't vanish before it is
  // checked.
  const player = new MusicPlayer({ fetchState: async () => state, sendAction: () => new Promise(() => {}) });
  const stop = player.start();
  // 3890 seconds are 1 hour, 4 minutes and 50 seconds. The pattern below leaves the seconds open
  // because the timer runs on during the test.
  const list = v.parse(practiceCatalog, { sleep: { timer: { left_s: 3_890 } } });
  const load = { data: list, error: undefined, loading: false, reload() {} };
  await render(
    <InSpeechProvider value>
      <PlayerContext value={player}>
        <PageContext value={new MediaPageModel()}>
          <PracticeContext value={{ list, load, take: (change) => change, absent: false }}>
            <ActionKeys />
          </PracticeContext>
        </PageContext>
      </PlayerContext>
    </InSpeechProvider>,
  );
  await expect.element(key(/^Sleep timer/)).toHaveTextContent(/^1:04:\d\d$/);
  await expect.element(page.getByText('Sleep', { exact: true })).toBeVisible();

  await key(/DJ/).click();
  // The DJ key sends the same 'radio' action with other fields, and the radio key counts that as
  // starting too.
  await expect.element(key('Start radio')).toHaveTextContent('…');
  stop();
});
