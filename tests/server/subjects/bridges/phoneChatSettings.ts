/*
 * Keeps one settings object and a list of backups. Reading and saving the settings share one
 * answer, which joins the stored values with the choices on offer; saving may add a count of
 * purged messages.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

const available = (...ids: string[]) => ids.map((id) => ({ id, available: true }));

const choosable = {
  leaves_phone: available('settings', 'encrypted', 'full'),
  history_days: { min: 1, max: 365, explain: 'How far back the copy begins.' },
  trash_days: { min: 0, max: 90 },
  backup: [...available('server', 'off'), { id: 'drive', available: false, why: 'not built yet' }],
  networks: [
    { id: 'whatsapp', name: 'WhatsApp' },
    { id: 'meta', name: 'Messenger' },
  ],
};

/** What the server keeps for the chats that a phone bridges itself: their settings and their backups. */
export const phoneChatSettings = defineSubject({
  features: { local_settings: true, local_backup: true },
  state: () => ({ settings: { leaves_phone: 'settings', backup: 'off' } as Json, backups: [] as Json[] }),
  routes(state) {
    // A function, so that a save answers with the values it has just stored.
    const answer = () => ({ ...state.settings, choosable, matrix: { user_id: '@ada:example.org' } });
    return [
      get('/local/settings', answer),
      post('/local/settings', ({ body }) => {
        // Comes before the assignment, so a refused save changes nothing. `choosable` lists the
        // same option as unavailable.
        if (body.backup === 'drive') throw new HttpError(400, 'not available', { code: 'not_available' });
        // Has to be read before the assignment overwrites the old value. Going from `full` to
        // `settings` reports 1,204 purged messages, going from `settings` to `full` none.
        const dropsCopy = state.settings.leaves_phone === 'full' && 'leaves_phone' in body;
        // Merges, so a body with one setting leaves the others alone.
        Object.assign(state.settings, body);
        return { ...answer(), purged: dropsCopy ? { messages: 1_204 } : undefined };
      }),
      get('/local/backups', () => ({ backups: state.backups })),
    ];
  },
  samples(state) {
    state.backups = [
      { id: 'backup-2', device_name: 'Ada’s phone', created: nowSeconds() - 9 * 3_600, size: 48_300_000 },
      { id: 'backup-1', device_name: 'Old phone', created: nowSeconds() - 64 * 86_400, size: 7_900_000 },
    ];
  },
});
