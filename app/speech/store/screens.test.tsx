/*
 * Renders the mark of a thread and the undo toast in a real page, and drives both by writing to
 * the stores they read. No server takes part, as the module that undoes is mocked.
 */
import { Profiler } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { undoHeard } from '~/core/api/speech/heard';
import { render } from '~/lib/testing/render';
import { HeardUndoToast } from './HeardUndoToast';
import { heardUndo } from './heardMarks';
import { PlayingMark } from './PlayingMark';
import { speech } from './speech';
import { speechRecord } from './testSpeech';

vi.mock('~/core/api/speech/heard');

test('a row’s mark is not redrawn by a sentence step, and tells when it holds others up', async () => {
  const show = (fields: object) =>
    speech.state.set((state) => ({ ...state, now: speechRecord({ live: true, session: 'a', ...fields }) }));
  const drawn = vi.fn();
  show({ pos: 1 });
  await render(
    <Profiler id="mark" onRender={drawn}>
      <PlayingMark session="a" />
    </Profiler>,
  );
  // The thread stays live and unpaused, so `playingState` still gives "speaking" and nothing that
  // the mark selects has changed.
  show({ pos: 2, sentence: 'Next.' });
  // Without this frame the count could be taken before a needless redraw had happened.
  await new Promise(requestAnimationFrame);
  expect(drawn).toHaveBeenCalledOnce();
  // One thread in `up_next` behind a paused reply makes `heldCount` 1.
  show({ paused: true, up_next: [{ session: 'b', title: '' }] });
  await expect.element(page.getByRole('img', { name: 'Paused' })).toHaveClass('holding');
});

test('an undo that fails says so and is not offered again', async () => {
  vi.mocked(undoHeard).mockRejectedValue(new Error('offline'));
  heardUndo.set({ servers: ['https://desk.test'], unheardIds: null, failed: false });
  await render(<HeardUndoToast />);
  const undo = page.getByRole('button', { name: 'Undo' });
  await undo.click();
  await expect.element(page.getByTestId('heard-undo')).toHaveTextContent('Could not undo');
  await expect.element(undo).not.toBeInTheDocument();
});
