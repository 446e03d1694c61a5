/*
 * Pins down how a server's answer to a send is read: why the message waits, what kind of refusal
 * came back, and whether its text asks for a rename.
 */
import { expect, test } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import { readRefusal, renameCommand, waitingKind } from './replyOutcome';

// The first row sets two flags at once, so it fixes their order: quota wins over busy.
test.each([
  [{ quota: { until: 1 }, busy: true }, 'quota'],
  [{ busy: true, held: true }, 'busy'],
  [{ queued: true, driver: 'headless' }, 'queued'],
  [{ queued: true, driver: 'pane' }, 'queuedPane'],
  [{ submitted: true }, undefined],
])('a server that answers %j makes the message wait as %s', (answer, kind) => {
  expect(waitingKind(answer)).toBe(kind);
});

test.each([
  [500, { submitted: false, pane: 'main:2' }, { untaken: true, error: expect.stringContaining('main:2') }],
  [409, { code: 'frozen', owner_error: 'Its host is asleep' }, { frozen: true, error: 'Its host is asleep' }],
  [409, { code: 'other' }, { frozen: false, untaken: false, error: 'refused' }],
])('a refusal with status %i and %j', (status, payload, refusal) => {
  expect(readRefusal(new ApiError('refused', status, payload))).toMatchObject(refusal);
});

test('only a name after a blank renames', () => {
  // collapseSpaces turns the line break into a blank before the pattern runs, so the name may span
  // lines.
  expect(renameCommand(' /rename  Two \n words ')).toBe('Two words');
  expect([renameCommand('/rename'), renameCommand('/renamed it')]).toEqual([undefined, undefined]);
});
