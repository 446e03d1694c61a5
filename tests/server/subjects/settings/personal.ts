/*
 * Keeps what the user enters about themselves and describes it as a form, with groups of fields
 * and the sources that depend on them. The form is rebuilt from the stored values for every
 * answer, so a save shows at once which sources have become available. The two Spotify sign-ins
 * are flags beside the values, and they run differently: opening the consent page completes the
 * first, while the speaker's needs the resulting address handed to its finish route.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

const emptyState = () => ({
  /** By field id. */
  values: {} as Json,
  spotifySignedIn: false,
  speakerSignedIn: false,
});

type State = ReturnType<typeof emptyState>;

const videoAccounts = ['Personal', 'Family', 'Choir'];

function personalSettings({ values, spotifySignedIn, speakerSignedIn }: State) {
  // A secret's value is never put into the field; the page learns only whether one is set. `more`
  // is spread last, so it can add to or override the rest.
  const field = (id: string, label: string, kind: string, more: Json = {}) =>
    kind === 'secret'
      ? { id, label, kind, set: Boolean(values[id]), ...more }
      : { id, label, kind, value: values[id], ...more };
  // With nothing stored this gives a single empty entry, which matches none of the accounts.
  const chosen = String(values.video_accounts ?? '').split(',');
  // The number of songs comes from the length of the name, so it stays the same between requests:
  // 'Family' has 6 letters and gets 6 × 31 = 186.
  const choices = videoAccounts.map((name) => ({ name, chosen: chosen.includes(name), songs: name.length * 31 }));
  return {
    groups: [
      {
        id: 'place',
        label: 'Where you are',
        fields: [field('town', 'Town', 'place', { device_location: true, hint: 'For the weather.' })],
      },
      {
        id: 'birth',
        label: 'Birth chart',
        fields: [
          field('use_chart', 'Draw music from my chart', 'bool'),
          field('birth_date', 'Date of birth', 'date'),
          field('birth_time', 'Time of birth', 'time'),
        ],
      },
      {
        id: 'listens',
        label: 'ListenBrainz',
        signin: { signed_in: Boolean(values.listens_token), user: values.listens_user, label: 'ListenBrainz' },
        fields: [
          field('listens_user', 'User name', 'text'),
          field('listens_token', 'User token', 'secret', { link: 'https://listens.example/settings' }),
        ],
      },
      {
        id: 'video',
        label: 'YouTube',
        fields: [
          field('video_accounts', 'Accounts', 'text', { choices, choices_hint: 'Their liked songs feed the music.' }),
        ],
      },
      {
        id: 'spotify',
        label: 'Spotify',
        fields: [field('spotify_id', 'Client ID', 'text'), field('spotify_secret', 'Client secret', 'secret')],
        spotify: { signed_in: spotifySignedIn, user: 'sam', can_play: true, ready: Boolean(values.spotify_id) },
        spotify_speaker: { name: 'Kitchen', signed_in: speakerSignedIn, running: speakerSignedIn },
      },
    ],
    sources: [
      { id: 'weather', label: 'Weather', available: Boolean(values.town), reason: 'needs your town' },
      { id: 'chart', label: 'Birth chart', available: Boolean(values.birth_date), reason: 'needs your date of birth' },
    ],
    privacy: 'Kept on this server. Only its admins can see it.',
  };
}

/**
 * Merges field by field: ids that the request leaves out keep their values. The answer is the
 * whole form, so the page need not ask again.
 */
function save(state: State, values: Json) {
  for (const [id, value] of Object.entries(values)) {
    // A place may arrive as an object: { lat: 50.1, lon: -5.1 } is stored as '50.1, -5.1'. Null is
    // tested for because its typeof is 'object' too; it is stored as it is and makes the field
    // count as not set.
    const isPosition = typeof value === 'object' && value !== null;
    state.values[id] = isPosition ? Object.values(value).join(', ') : value;
  }
  return personalSettings(state);
}

/** What the user has told the server about themselves, and its Spotify sign-ins. Only an admin reaches any of it. */
export const personal = defineSubject({
  state: emptyState,
  routes: (state, server) => {
    // The address leads back to this server, to the `consent` route below.
    const signInPage = (account: string) => ({ url: `${server.base}/accounts/${account}/consent` });
    // The routes are listed without `adminOnly`; the return statement adds it to all of them at
    // once.
    const forAdmins = [
      get('/settings/personal', () => personalSettings(state), { behind: 'lists' }),
      post('/settings/personal', ({ body }) => save(state, body.values as Json)),
      post('/accounts/spotify/start', () => signInPage('spotify')),
      post('/accounts/spotify/signout', () => void Object.assign(state, { spotifySignedIn: false })),
      post('/accounts/spotify-speaker/start', () => signInPage('spotify-speaker')),
      post('/accounts/spotify-speaker/finish', ({ body }) => {
        // The address that the consent route hands out contains 'code=', so pasting it here
        // passes.
        if (!String(body.address).includes('code=')) throw new HttpError(400, 'that address holds no code');
        state.speakerSignedIn = true;
      }),
      post('/accounts/spotify-speaker/signout', () => void Object.assign(state, { speakerSignedIn: false })),
    ];
    // Stands in for the other service's sign-in page: opening it is consent.
    const consent = get(
      '/accounts/:account/consent',
      ({ params }) => {
        // Just the plain Spotify account is signed in by the visit. For the speaker the visit
        // changes nothing, and the user must carry the address below to the finish route.
        if (params.account === 'spotify') state.spotifySignedIn = true;
        return { address_to_paste: 'http://127.0.0.1:8898/login?code=sample' };
      },
      { public: true },
    );
    // `consent` is left out of the mapping, because it is opened as an outside page and not as
    // part of the admin's settings.
    return [...forAdmins.map((route) => ({ ...route, adminOnly: true })), consent];
  },
  // Fills in the values but leaves both sign-ins off, so the Spotify group shows as ready and not
  // yet signed in.
  samples: (state) =>
    Object.assign(state.values, {
      town: 'Falmouth',
      video_accounts: 'Personal',
      spotify_id: '4f1c9e07b2',
      spotify_secret: 'sample-secret',
    }),
});
