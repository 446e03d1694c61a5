/*
 * Pins down how LoginRunner behaves as time passes: starting, polling, submitting, leaving and
 * resuming. Each test gets a runner from begin, with mocked server calls and fake timers, then
 * moves the clock and compares calls and state. Two exits are told apart throughout: leave gives
 * the sign-in up and cancels it, while abandon, the cleanup returned by run, stops watching but
 * lets the login live on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LoginProcess } from '~/core/api/people/bridges';
import { ApiError } from '~/core/model/apiError';
import { systemClock } from '~/lib/time';
import { LoginRunner } from './LoginRunner';

// The fake clock has to be in place before begin, which moves it forward by hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Builds a server answer. The transaction id follows from the type, so a 'user_input' step has
 * 'txn-user_input', which the submit test expects to be sent.
 */
const at = (status: string, type = 'user_input', id = 'one'): { login: LoginProcess } => ({
  login: {
    id,
    status,
    error: '',
    open_url: '',
    step: { type, step_id: type, txn_id: `txn-${type}`, instructions: '' },
  },
});

/**
 * Cancelling rejects by default, so the tests that leave also show that a failed cancel does no
 * harm. Anything in fields replaces a default.
 */
async function begin(first: ReturnType<typeof at> | Promise<ReturnType<typeof at>>, fields = {}) {
  const tellLate = vi.fn();
  const deps = {
    clock: systemClock,
    start: vi.fn().mockResolvedValue(first),
    fetch: vi.fn(),
    submit: vi.fn(),
    cancel: vi.fn().mockRejectedValue(new Error('offline')),
    closeWindow: vi.fn(),
    keep: vi.fn(),
    begin: () => tellLate,
    ...fields,
  };
  const runner = new LoginRunner(deps);
  const onEnd = vi.fn();
  const abandon = runner.run(onEnd);
  // Moving by zero milliseconds lets pending promises settle, so a start that resolves at once has
  // already delivered its login when the test goes on.
  await vi.advanceTimersByTimeAsync(0);
  return { ...deps, runner, onEnd, abandon, tellLate };
}

test('a login that starts after the user has left is cancelled and never shown', async () => {
  // The start is still pending when leave is called: onEnd reports false, and the login that
  // arrives 500 ms later is cancelled by its id while the state stays empty.
  const { runner, cancel, onEnd } = await begin(new Promise((resolve) => setTimeout(resolve, 500, at('step'))));
  runner.leave();
  await vi.advanceTimersByTimeAsync(500);
  expect([cancel.mock.calls, onEnd.mock.calls, runner.state.get()]).toEqual([[['one']], [[false]], {}]);
});

test.each([
  ['complete', at('complete'), [[true]]],
  ['gone', new ApiError('gone', 404), [[false]]],
  ['still waiting', at('waiting'), []],
])('a login that ran when the page was left is %s', async (_case, answer, ends) => {
  // The error is rejected only when fetch is called, so no rejected promise lies around unhandled
  // beforehand.
  const fetch = vi.fn(async () => (answer instanceof Error ? Promise.reject(answer) : answer));
  const { start, keep, cancel, onEnd, abandon } = await begin(at('waiting'), { resumed: 'one', fetch });
  abandon();
  expect([start.mock.calls, cancel.mock.calls, onEnd.mock.calls]).toEqual([[], [], ends]);
  // A login that has ended is forgotten; one that still waits stays on record as 'one', to be
  // resumed again later.
  expect(keep).toHaveBeenLastCalledWith(ends.length ? undefined : 'one');
});

test.each([
  ['complete', 'user_input', [[true]]],
  ['waiting', 'complete', [[true]]],
  ['cancelled', 'user_input', [[false]]],
  ['failed', 'user_input', []],
])('a poll with status %s and step %s stops the polling, and cancels nothing', async (status, type, ends) => {
  const { fetch, cancel, onEnd, abandon } = await begin(at('waiting'));
  // The first poll fails with status 0, which must not stop the polling; the second brings the
  // status under test.
  fetch.mockRejectedValueOnce(new ApiError('offline', 0)).mockResolvedValue(at(status, type));
  // Twenty seconds leave room for many more polls, so exactly two calls prove that the second
  // answer was the last one asked for.
  await vi.advanceTimersByTimeAsync(20_000);
  abandon();
  expect([fetch.mock.calls.length, onEnd.mock.calls, cancel.mock.calls]).toEqual([2, ends, []]);
});

// A 409 that carries a login moves on to its step, and one without it keeps the current step and
// shows the message. A 404 turns the login into a failed one, with a text of its own.
test.each([
  [new ApiError('late', 409, at('step', 'cookies')), { movedOn: true, login: { step: { type: 'cookies' } } }],
  [new ApiError('late', 409), { stepError: 'late', login: { status: 'step' } }],
  [new ApiError('gone', 404), { login: { status: 'failed', error: 'This sign-in has ended. Start again.' } }],
])('a step refused with %o', async (error, state) => {
  const { runner, submit } = await begin(at('step'));
  submit.mockRejectedValue(error);
  await runner.submit({ code: '1' });
  expect(submit).toHaveBeenCalledWith('one', 'txn-user_input', { code: '1' });
  expect(runner.state.get()).toMatchObject({ ...state, submitting: false });
});

test('a step that is refused after the page was left is told, and one of a sign-in that was given up is not', async () => {
  const { runner, submit, tellLate, abandon } = await begin(at('step'));
  submit.mockRejectedValue(new ApiError('wrong code', 400));
  // Not awaited yet, so that abandon falls between sending the step and its refusal.
  const left = runner.submit({ code: '1' });
  abandon();
  await left;
  expect(tellLate.mock.calls).toEqual([[new ApiError('wrong code', 400)]]);

  const other = await begin(at('step'), { submit });
  const givenUp = other.runner.submit({ code: '1' });
  other.runner.leave();
  await givenUp;
  expect(other.tellLate).not.toHaveBeenCalled();
});

test('a slow poll of an earlier login does not replace the new one, whose polling goes on', async () => {
  const { runner, start, fetch, cancel } = await begin(at('waiting'));
  // The first poll for 'one' answers only after five seconds, when 'two' has long taken its place.
  // The seven seconds below cover both that late 'cancelled', which must change nothing, and a
  // poll for 'two'.
  fetch.mockImplementationOnce(() => new Promise((resolve) => setTimeout(resolve, 5_000, at('cancelled'))));
  fetch.mockResolvedValue(at('waiting', 'user_input', 'two'));
  await vi.advanceTimersByTimeAsync(2_000);
  start.mockResolvedValue(at('waiting', 'user_input', 'two'));
  await runner.start();
  await vi.advanceTimersByTimeAsync(7_000);
  expect([runner.state.get().login?.id, cancel.mock.calls, fetch.mock.calls]).toEqual([
    'two',
    [['one']],
    [['one'], ['two']],
  ]);
});

test('the device-code window closes when the wait ends', async () => {
  const { runner, fetch, closeWindow } = await begin(at('waiting'));
  runner.windowOpened();
  // The first poll still waits, so the window stays; the second brings a step to act on, which
  // closes it.
  fetch.mockResolvedValueOnce(at('waiting')).mockResolvedValue(at('step'));
  await vi.advanceTimersByTimeAsync(2_000);
  expect(closeWindow).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(2_000);
  // Leaving afterwards must not close the window a second time, hence exactly one call.
  runner.leave();
  expect(closeWindow).toHaveBeenCalledOnce();
});
