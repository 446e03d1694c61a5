/*
 * Answers for the Organiser from a list of tasks in memory, without reading any Org file. A task
 * keeps its day as a distance from today, which becomes a date only when an answer is built. The
 * view leaves out finished tasks, and a state change either stores the new state or, for a
 * repeating task, moves its day.
 */
import { localDay } from '../../../../app/lib/time';
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import { defineSubject } from '../../subject';

interface Task {
  path: string;
  /**
   * Identifies the task together with `path`, so the pair has to be unique in the list.
   */
  at: number;
  title: string;
  state: string;
  /** Counted from today, so that the samples stay current. */
  inDays: number;
  time?: string;
  /** Marking it done moves it on by this many days. */
  repeatDays?: number;
}

/**
 * A task in a `done` state drops out of the view. The empty state of the calendar samples is in
 * neither list, so those stay in it.
 */
const states = { open: ['TODO', 'NEXT', 'WAITING'], done: ['DONE', 'CANCELLED'] };
const editableFiles = ['inbox.org', 'next-actions.org', 'routines.org'];

const dayOf = ({ inDays }: Task) => localDay(new Date(Date.now() + inDays * 86_400_000));

/** The Organiser's setup and agenda. A test that needs it sets `server.features.org`. */
export const agenda = defineSubject({
  state: () => ({ tasks: [] as Task[] }),
  routes: (state) => [
    get('/org', () => ({
      profile: null,
      capture_file: 'inbox.org',
      states,
      views: editableFiles.map((path) => ({ kind: 'file', path })),
    })),
    get(
      '/org/view',
      () => ({
        items: state.tasks
          .filter((task) => !states.done.includes(task.state))
          .map((task) => ({ ...task, date: dayOf(task), overdue: task.inDays < 0 })),
      }),
      { behind: 'lists' },
    ),
    post('/org/state', ({ body }) => {
      // The comparison is strict: an `at` sent as a string finds nothing and is answered with 409.
      const task = state.tasks.find(({ path, at }) => path === body.path && at === body.at);
      if (!task) throw new HttpError(409, 'That heading is no longer there.');
      const place = { path: task.path, at: task.at };
      if (!task.repeatDays) {
        task.state = String(body.state);
        return place;
      }
      // The state that was sent is not stored, so the task stays open and in the view. With
      // `repeatDays` 3, a task for today goes from 0 to 3.
      task.inDays += task.repeatDays;
      return { ...place, repeated: true, next: dayOf(task) };
    }),
  ],
  samples(state, server) {
    server.features.org = true;
    state.tasks = [
      { path: 'next-actions.org', at: 4, title: 'Send the VAT return', state: 'NEXT', inDays: -2 },
      {
        path: 'next-actions.org',
        at: 11,
        title: 'Ask the harbour office for the 2027 tables',
        state: 'TODO',
        inDays: 0,
      },
      { path: 'routines.org', at: 3, title: 'Water the seedlings', state: 'TODO', inDays: 0, repeatDays: 3 },
      { path: 'calendar.org', at: 27, title: 'Rowing with Ingrid', state: '', inDays: 0, time: '17:30' },
      { path: 'inbox.org', at: 8, title: 'Quote for the new gauge', state: 'WAITING', inDays: 1 },
      { path: 'calendar.org', at: 33, title: 'Dentist', state: '', inDays: 1, time: '09:15' },
      { path: 'next-actions.org', at: 19, title: 'Renew the mooring', state: 'TODO', inDays: 4 },
    ];
  },
});
