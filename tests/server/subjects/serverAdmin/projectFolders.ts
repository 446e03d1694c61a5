/*
 * Lists, adds, recreates and removes project folders and picks the default one, all on the `roots`
 * that `newChat` holds. Folders are found by their exact path. Each change builds a new array
 * instead of altering entries in place, and the handlers rely on this when they compare or read
 * the folder they found first. The POST answers add `made`, the paths that had to be created.
 */
import { posix } from 'node:path';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';
import { newChat } from '../conversation/newChat';

const home = '/home/ada';

/** The folders in which `newChat` makes projects. */
export const projectFolders = defineSubject({
  /** Folders that are there without being on the list. */
  state: () => ({ others: [`${home}/boats`] }),
  routes(state, server) {
    const stored = server.state(newChat);
    const answer = (made: string[] = []) => ({ roots: stored.roots, made });

    function find({ path }: Json): Json {
      const folder = stored.roots.find((root) => root.path === path);
      if (!folder) throw new HttpError(404, 'no such project folder');
      return folder;
    }
    // Matches by identity, so `folder` must come from `find` in the same request; a copy would
    // match nothing.
    const replace = (folder: Json, fields: Json) => {
      stored.roots = stored.roots.map((root) => (root === folder ? { ...root, ...fields } : root));
    };

    return [
      get('/projects/roots', () => ({ roots: stored.roots }), { behind: 'lists' }),
      post('/projects/roots', ({ body }) => {
        // Both '~/boats' and 'boats' become '/home/ada/boats', while an absolute path stays as it
        // is. Resolving also removes '..' and a trailing slash, so the comparisons below see one
        // spelling.
        const path = posix.resolve(home, String(body.path).replace(/^~\//, ''));
        if (stored.roots.some((root) => root.path === path)) return answer();
        const isThere = state.others.includes(path);
        // The refusal carries the resolved path, so that the page can ask and then repeat the
        // request with `create`.
        if (!isThere && !body.create) throw new HttpError(404, 'no such folder', { would_create: [path] });
        stored.roots = [...stored.roots, { path, label: path.replace(home, '~') }];
        return answer(isThere ? [] : [path]);
      }),
      post('/projects/roots/recreate', ({ body }) => {
        const folder = find(body);
        replace(folder, { missing: false });
        // `replace` put a copy on the list, so `folder` still tells whether it was missing before.
        return answer(folder.missing ? [String(folder.path)] : []);
      }),
      post('/projects/roots/remove', ({ body }) => {
        const folder = find(body);
        // Without this check `first` below would be undefined, and the list would hold an entry
        // without a path.
        if (stored.roots.length === 1) throw new HttpError(400, 'the last folder stays');
        const [first, ...rest] = stored.roots.filter((root) => root !== folder);
        // The first folder that remains is marked as the default, so there is still one after the
        // default itself goes.
        stored.roots = [{ ...first, default: true }, ...rest];
        return answer();
      }),
      post('/projects/roots/default', ({ body }) => {
        const folder = find(body);
        const others = stored.roots.filter((root) => root !== folder);
        // The chosen folder moves to the front, and the others lose the mark, so just one has it.
        stored.roots = [{ ...folder, default: true }, ...others.map((root) => ({ ...root, default: false }))];
        return answer();
      }),
    ];
  },
  samples(_, server) {
    server.state(newChat).roots.push({ path: `${home}/regatta`, label: '~/regatta', missing: true });
  },
  secondSamples(_, server) {
    server.state(newChat).roots = [{ path: `${home}/projects`, label: '~/projects', default: true, missing: true }];
  },
});
