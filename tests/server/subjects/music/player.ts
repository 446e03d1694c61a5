/*
 * Serves the player over one `Music` object, which the actions change in place and `describeMusic`
 * reads. A POST first runs its action and then describes the state, so the answer shows the
 * effect. The state begins without songs, moods or rooms; the samples supply them and leave a
 * track paused partway.
 */
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import { samplePicture } from '../../media';
import { defineSubject } from '../../subject';
import { actions, startRadio } from './actions';
import { describeMusic, emptyMusic, votesOn } from './musicState';
import { sampleMixes, sampleSongs } from './sampleTracks';

const coverPx = 480;

/** The server's player: what plays, the radio, the votes and the house speakers. */
export const music = defineSubject({
  features: { music: true, music_voted: true },
  state: emptyMusic,
  routes: (state, server) => [
    get('/music', () => describeMusic(state, server), { behind: 'player' }),
    post('/music', ({ body, bearer }) => {
      const name = String(body.action);
      // An action from another subject goes first, so it hides a built-in one of the same name.
      if (state.actions[name]) return state.actions[name](body);
      if (!actions[name]) throw new HttpError(400, `unknown action: ${name}`);
      // Must run before the state is described below. Its own fields are spread last and so win
      // over the described ones.
      const added = actions[name](state, body, server);
      // A real player is asked before it has done anything.
      return { ...(server.behind.old(`${bearer} /music?`) ?? describeMusic(state, server)), ...(added ?? {}) };
    }),
    post('/music/radio', () => startRadio(state)),
    get('/music/voted', ({ query }) => ({ voted: votesOn(state, query.get('uri') ?? '') })),
    get('/art/:seed', ({ params }) => samplePicture(params.seed ?? '', coverPx, coverPx), { public: true }),
  ],
  samples(state) {
    for (const track of [...sampleSongs, ...sampleMixes]) state.known.set(track.uri, track);
    // Picks the indexes 1, 5 and 9. `votesOn` returns the stored object, so setting `liked` on it
    // is enough.
    for (const { uri } of sampleSongs.filter((_, index) => index % 4 === 1)) votesOn(state, uri).liked = true;
    // Loading also starts the clock, so the pause has to come after it; the first song then rests
    // at about 71 seconds.
    state.player.load(sampleSongs.slice(0, 3), 71);
    state.player.pause();
    state.mood = 'calm';
    state.moods.push(
      { id: 'calm', label: 'Calm', blurb: 'Slow and quiet, for reading' },
      { id: 'focus', label: 'Focus', blurb: 'Steady, without words' },
      { id: 'bright', label: 'Bright', blurb: 'For cooking and tidying up' },
    );
    state.rooms?.push(
      { id: 'living', label: 'Living room', on: true, volume: 42, connected: true },
      { id: 'kitchen', label: 'Kitchen', on: false, volume: 25, connected: true },
      { id: 'shed', label: 'Shed', on: false, volume: 60, connected: false },
    );
  },
});
