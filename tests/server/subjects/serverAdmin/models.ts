/*
 * Shows which model each feature uses, lets an admin choose another, and reports made-up usage.
 * Choices are kept apart from the feature records and joined to them when a request is answered,
 * so a record keeps its default whatever is chosen. The usage totals are summed from the same
 * daily series that the usage route sends, which keeps the two in agreement.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

const dayMs = 86_400_000;

/** Made-up calls per day that vary from feature to feature, oldest first. */
function usageSeries(key: string, days: number) {
  // The figures depend on a day's age and the length of the key, so a given age has the same calls
  // in a series of any length. Zero days, as when the query has none, give an empty series.
  return Array.from({ length: days }, (_, index) => {
    const age = days - 1 - index;
    // For the key `tidy`, with 4 letters, today gives 3 × 4 × 7 = 84, and 84 % 25 = 9 calls. The
    // result stays between 0 and 24 for that key. An empty key divides by 1, so its calls are 0.
    const calls = ((age + 3) * (age + key.length) * 7) % (key.length * 6 + 1);
    // The date is the one in UTC, which near midnight may differ from the local date.
    const date = new Date(Date.now() - age * dayMs).toISOString().slice(0, 10);
    // Failures fall on ages 2, 8, 14 and so on. For `tidy` at age 2 there are 10 calls and 2
    // failures.
    return { date, calls, failures: age % 6 === 2 ? Math.floor(calls / 4) : 0 };
  });
}

/**
 * Tokens and cost grow with the calls: 9 calls make 7,470 tokens in and 540 out.
 */
function usageCounts(key: string, days: number): Json {
  const series = usageSeries(key, days);
  const calls = series.reduce((sum, day) => sum + day.calls, 0);
  const failures = series.reduce((sum, day) => sum + day.failures, 0);
  return { calls, failures, avg_ms: 1_240, tokens_in: calls * 830, tokens_out: calls * 60, cost_est: calls * 0.0011 };
}

const usageOf = (key: string) => ({ today: usageCounts(key, 1), d7: usageCounts(key, 7), d30: usageCounts(key, 30) });

const suggestions = [
  { model: 'local/wren-3b', provider: 'local', provider_name: 'This machine', cost: 'free' },
  { model: 'lantern/swift', provider: 'lantern', provider_name: 'Lantern', cost: 'cheap' },
  { model: 'kestrel/large', provider: 'kestrel', provider_name: 'Kestrel', cost: 'costly', personal: true },
];

/**
 * A function, so that the `last` times count back from the moment when the samples are loaded. The
 * features differ on purpose in what they can show: a choice, a failed last call, a model chosen
 * elsewhere, a missing key and an unreadable setting.
 */
const sampleRoles = (): Json[] => [
  {
    key: 'titles',
    label: 'Thread titles',
    needs: 'a quick model that writes a few words',
    default: 'lantern/swift',
    where: { label: 'Lantern', host: 'api.lantern.example.org' },
    choosable: true,
    usage: usageOf('titles'),
    last: { ok: true, at: nowSeconds() - 420 },
    fallback: 'the first words of the message',
    settings: ['MIVORA_TITLE_MODEL', 'MIVORA_SMALL_MODEL'],
    suggestions,
  },
  {
    key: 'tidy',
    label: 'Tidying dictation',
    needs: 'a quick model that keeps the speaker’s meaning',
    default: 'local/wren-3b',
    where: { label: 'This machine' },
    choosable: true,
    usage: usageOf('tidy'),
    last: { ok: false, at: nowSeconds() - 7_200 },
    extras: ['checking misheard words'],
    settings: ['MIVORA_TIDY_MODEL'],
    suggestions,
  },
  {
    key: 'speech',
    label: 'Reading aloud',
    needs: 'a speech model',
    default: 'local/lark',
    where: { label: 'This machine' },
    service: 'the speech service',
    note: 'The voice is chosen in the speech settings.',
    suggestions: [],
  },
  {
    key: 'pictures',
    label: 'Photo edits',
    needs: 'a model that edits pictures',
    on: false,
    blocked: 'no provider key is stored',
    suggestions: [],
  },
  { key: 'recaps', label: 'Recaps', error: 'recaps.toml is not valid' },
];

/** The features that use a model. Each uses its `default` until another is chosen. */
export const models = defineSubject({
  state: () => ({ roles: [] as Json[], leftOut: [] as Json[], chosen: {} as Json }),
  routes(state, server) {
    const withModel = (role: Json) => {
      // An empty choice counts as none, so posting an empty model brings the default back. Both
      // cases return a copy and leave the stored record alone.
      const model = state.chosen[String(role.key)];
      return model ? { ...role, model, chosen: true, source: 'these settings' } : { ...role, model: role.default };
    };
    const answer = () => {
      // The role is read on each request, so a change of role takes effect without setting up the
      // routes again.
      if (server.role === 'guest') throw new HttpError(403, 'not for guests', { code: 'guest' });
      return { roles: state.roles.map(withModel), left_out: state.leftOut };
    };
    return [
      get('/settings/models', answer),
      post('/settings/models', ({ body }) => {
        const role = state.roles.find(({ key }) => key === body.key);
        // Checked before the feature, so anyone but an admin gets 403 whether or not the key
        // exists.
        if (server.role !== 'admin') throw new HttpError(403, 'only an admin may do this', { code: 'not_admin' });
        if (!role) throw new HttpError(400, 'no such feature', { code: 'key' });
        // Features that leave `choosable` out, such as `speech`, are refused as well.
        if (!role.choosable) throw new HttpError(400, 'chosen elsewhere', { code: 'not_choosable' });
        // The model is stored as sent, without a check against the suggestions.
        state.chosen[String(body.key)] = body.model;
        return answer();
      }),
      get('/settings/models/usage', ({ query }) => ({
        series: usageSeries(query.get('key') ?? '', Number(query.get('days'))),
        estimate: 'it is worked out from list prices',
      })),
    ];
  },
  samples(state, server) {
    // These features are switched on with the samples, not by the subject itself.
    Object.assign(server.features, { models_view: true, models_choose: true, models_usage: true });
    state.roles = sampleRoles();
    // One feature starts with a choice, which is not among its suggestions; the others show their
    // defaults.
    state.chosen = { tidy: 'local/wren-8b' };
    state.leftOut = [{ key: 'agents', why: 'Each chat chooses its own model.' }];
  },
});
