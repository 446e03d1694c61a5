/*
 * Holds the starting state of the practice subject and turns that state into the catalogue sent to
 * clients. The state keeps moments in time, such as when the sleep timer ends, and the description
 * compares them with the clock on each call, so it has to be made afresh for each answer.
 */
import type { Json } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { coverUrl } from '../music/musicState';
import type { Practice } from './samplePractices';

/**
 * A function, so that each caller gets arrays and objects of its own. `Practices` is derived from
 * it, which is why the empty literals carry casts.
 */
export const emptyPractices = () => ({
  items: [] as Practice[],
  feeds: [] as { url: string; title: string }[],
  teachers: {} as Record<string, Json>,
  styles: [] as Json[],
  /** When the sleep timer ends, in ms; 0 while none runs. */
  sleepEnds: 0,
  /** How long a video takes to get ready for keeping. */
  keepDelayMs: 0,
});

export type Practices = ReturnType<typeof emptyPractices>;

export const breathePatterns = [
  { id: 'box', label: 'Box breathing', seconds: [4, 4, 4, 4] },
  { id: 'calm', label: 'Long out-breath', seconds: [4, 0, 6, 0] },
  { id: 'sleep', label: 'Before sleep', seconds: [4, 7, 8, 0] },
];

/**
 * `chosen_path` and `ready_at` are taken out so that they are not sent as they are. They show up
 * as `style_path` with `style_custom`, and as `kept`. Episodes use their show for the cover and so
 * share one.
 */
function describePractice(server: StandIn, { chosen_path, ready_at, ...item }: Practice) {
  // The user's choice wins. The last part names the style: Yoga, Flow, Slow flow gives "Slow
  // flow", and an empty path gives none.
  const path = chosen_path ?? item.style_path;
  return {
    ...item,
    style: path?.at(-1),
    style_path: path,
    style_custom: chosen_path !== undefined,
    art: item.source === 'made' ? '' : coverUrl(server, item.show ?? item.title),
    embed: item.source === 'embed' ? `${server.base}/practice/widget` : undefined,
    kept: ready_at && ready_at > Date.now() ? 'fetching' : undefined,
  };
}

export function describeCatalog(state: Practices, server: StandIn) {
  // Negative when no timer runs or it has run out, and `timer` is then left out.
  const left = (state.sleepEnds - Date.now()) / 1_000;
  const teachers = Object.entries(state.teachers).map(([name, place]) => [
    name,
    { ...place, photo: coverUrl(server, name) },
  ]);
  return {
    items: state.items.map((item) => describePractice(server, item)),
    feeds: state.feeds,
    teachers: Object.fromEntries(teachers),
    styles: state.styles,
    body_areas: ['Neck', 'Shoulders', 'Lower back', 'Hips', 'Knees'],
    breathe: { patterns: breathePatterns, minutes: [3, 5, 10, 15], default: { pattern: 'calm', minutes: 5 } },
    sleep: { minutes: [15, 30, 45, 60], fade_s: 120, timer: left > 0 ? { left_s: left, fade_s: 120 } : undefined },
    folder: '~/Practice',
  };
}
