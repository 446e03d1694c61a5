/*
 * Serves the default template for a preset's text and lets an admin save or remove presets, which
 * live in the state of `newChat` and are told apart by name.
 */
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';
import { newChat } from '../conversation/newChat';

const template = '# {name}\n\nRun the tests before every commit.\nAsk before adding a dependency.';

/** Changing the presets that `newChat` lists. */
export const presets = defineSubject({
  routes(_, server) {
    const stored = server.state(newChat);
    return [
      get('/presets', () => ({ agents_md_default: template }), { addsFields: true }),
      post(
        '/presets',
        ({ body }) => {
          if (!body.name) throw new HttpError(400, 'a preset needs a name');
          const at = stored.presets.findIndex(({ name }) => name === body.name);
          // A known name keeps its place in the list, but its preset is replaced whole: fields
          // missing from the body are gone afterwards.
          stored.presets = at < 0 ? [...stored.presets, body] : stored.presets.with(at, body);
        },
        { adminOnly: true },
      ),
      post(
        '/presets/remove',
        ({ body }) => {
          // A name that is not on the list changes nothing and raises no error.
          stored.presets = stored.presets.filter(({ name }) => name !== body.name);
        },
        { adminOnly: true },
      ),
    ];
  },
});
