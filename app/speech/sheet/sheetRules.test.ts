/*
 * Checks the sheet's rules that need no rendered page: how chapters are cut and stepped through,
 * where their keys join the transport, and how an audio route is named. The chapter tests share
 * one set of spans built from unsorted starts.
 */
import { createElement, Fragment, isValidElement } from 'react';
import { expect, test } from 'vitest';
import { translate } from '~/i18n/runtime';
import { chapterSpans, currentChapter, previousChapter, wholePosition, withChapterKeys } from './frame/chapters';
import { routeTexts } from './routeTexts';

const unsorted = [120, 0, 60].map((start) => ({ start, title: `At ${start}` }));
const chapters = chapterSpans(unsorted, 200);

test('chapters are sorted, and need company and a whole length', () => {
  // Sorted, the starts are 0, 60 and 120; with a whole length of 200 the last chapter runs 80.
  expect(chapters.map(({ length }) => length)).toEqual([60, 60, 80]);
  // No whole length, or a single chapter, yields no spans.
  expect([chapterSpans(unsorted, null), chapterSpans(unsorted.slice(2), 200)]).toEqual([[], []]);
});

test('chapter steps and drags land where the user expects', () => {
  expect([59.4, 59.6].map((pos) => currentChapter(chapters, pos))).toEqual([0, 1]);
  // Two seconds into the last chapter steps back to the one before, four seconds in returns to its
  // own start, and the first chapter has nowhere earlier to go.
  expect([122, 124, 1].map((pos) => previousChapter(chapters, pos))).toEqual([1, 2, 0]);
  // A position of 500 lies past every chapter and lands one second before that chapter's end.
  expect(chapters.map((chapter) => wholePosition(chapter, 500))).toEqual([59, 119, 199]);
});

test.each([
  ['a main b', '< a main b >'],
  ['a jump main jump b', 'a < jump main jump > b'],
])('the chapter keys join the transport "%s"', (names, expected) => {
  const keys = createElement(Fragment, null, ...names.split(' ').map((className) => createElement('i', { className })));
  const joined = withChapterKeys(keys, '<', '>');
  expect(joined.map((key) => (isValidElement<{ className: string }>(key) ? key.props.className : key)).join(' ')).toBe(
    expected,
  );
});

test('the route pills name an external output without a microphone', () => {
  // Binding makes a new function, so adding `rich` leaves the shared `translate` untouched.
  const t = Object.assign(translate.bind(null), { rich: () => null });
  const route = { speaker: 'earbuds', micSupported: false, headsetMic: false, micName: '', outputName: '' };
  expect(routeTexts(t, { ...route, mic: 'phone', outputKind: 'external' })).toMatchObject({
    device: 'External',
    onEarbuds: true,
    speaker: 'Speaker: Automatic · External',
  });
});
