/*
 * Pins down which words of a message count as file paths, and how a document's path is resolved
 * against a folder. The texts mix emphasis, line references and scripts without blanks, where a
 * name's borders are hard to find.
 */
import { expect, test } from 'vitest';
import { findPathWords, resolveDocPath } from './pathWords';

test.each([
  ['See src/app.ts:12:3, then ~/notes/plan.md.', ['src/app.ts:12:3', '~/notes/plan.md']],
  ['_docs/read_me.txt_, __~/home.org__ and _/parts/key.ts', ['docs/read_me.txt', '~/home.org', '_/parts/key.ts']],
  [
    '__init__.py or _index.md, __tests__/tide.ts; _README.md_.',
    ['__init__.py', '_index.md', '__tests__/tide.ts', 'README.md'],
  ],
  ['(main.c#L4-L9) "a b.md" [x/y]', ['main.c#L4-L9', 'x/y']],
  ['ana@host.name v1.2 1/2 and/ // a.ts 3.14 etc.', []],
  ['me@home/notes.md übung/größe.txt план/часть', ['me@home/notes.md', 'übung/größe.txt', 'план/часть']],
  [
    '„Pläne.pdf“, die src/app.ts-Datei, README.md:s, lib/socket.io-client; l’index.html, “a/b.txt”…',
    ['Pläne.pdf', 'src/app.ts', 'README.md', 'lib/socket.io-client', 'index.html', 'a/b.txt'],
  ],
  ['U\u0308bersicht.pdf von einem Mac', ['U\u0308bersicht.pdf']],
  ['ログは/var/app.logに、「議事録.docx」は~/書類/計画.mdに', ['/var/app.log', '議事録.docx', '~/書類/計画.md']],
  ['修改src/app.ts:12和src/b.ts，保存为report.pdf了。', ['src/app.ts:12', 'src/b.ts', 'report.pdf']],
  ['文档2024/计划.md 项目A/b.md 日本語で.txt', ['文档2024/计划.md', '项目A/b.md', '日本語で.txt']],
])('the path words of %j', (text, words) => {
  const found = findPathWords(text);
  expect(found.map(({ word }) => word)).toEqual(words);
  // The offset has to allow for stripped emphasis: "_docs/read_me.txt_" matches from 0, but its
  // word starts at 1. A wrong offset would cut the surrounding text in the wrong place.
  for (const { at, word } of found) expect(text.slice(at, at + word.length)).toBe(word);
});

// "..." segments are worked off one by one: "../up.md" drops "app" from "/srv/app" and gives
// "/srv/up.md". A path from "~/" is returned before the folder is considered.
test.each([
  ['notes/../plan.md', '/srv/app/', '/srv/app/plan.md'],
  ['../up.md', '/srv/app', '/srv/up.md'],
  ['~/plan.md', '', '~/plan.md'],
  ['plan.md', '', null],
])('the document %s seen from %j is %j', (path, folder, place) => expect(resolveDocPath(path, folder)).toBe(place));
