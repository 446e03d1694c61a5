/*
 * Checks what remains of unsaved input once a save is answered, for a form's kept draft and for
 * the personal fields.
 */
import { expect, test } from 'vitest';
import { keepForm, readUnfinished } from '~/core/pairing/unfinished';
import { editsAfterSave } from '~/settings/media/personalFields';
import { sendFormDraft } from './useFormDraft';

const server = 'https://a.test';

test('a late answer to a save drops what was sent, and nothing that was typed since', () => {
  for (const typedSince of [undefined, 'Look twice.']) {
    keepForm(server, 'preset:Review', { prompt: 'Look.' });
    const dropSent = sendFormDraft(server, 'preset:Review');
    if (typedSince) keepForm(server, 'preset:Review', { prompt: typedSince });
    dropSent();
    expect(readUnfinished(server).forms['preset:Review']?.prompt).toBe(typedSince);
  }
  // `town` was changed after sending and `born` is absent from the answer, so both stay as edits;
  // `token` came back as it was sent and goes.
  const sent = { town: 'Falmouth', born: '1980-01-01', token: 'abc' };
  const saved = { town: 'Falmouth', token: 'abc' };
  expect(editsAfterSave({ ...sent, town: 'Falmouth, UK' }, sent, saved)).toEqual({
    town: 'Falmouth, UK',
    born: '1980-01-01',
  });
});
