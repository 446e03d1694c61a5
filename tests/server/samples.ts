import { type Pace, realPace } from './habits/pace';
import { StandIn, type StandInOptions } from './StandIn';
import { harbourThreads } from './samples/threads/harbour';
import { homeLabThreads } from './samples/threads/homeLab';
import { migrationThread } from './samples/threads/migration';
import { otherProjectThreads } from './samples/threads/otherProjects';
import { subjects } from './subjectList';

/** The pace of a real server, but that its agents begin soon, and tools and sounds are quick. */
export const samplePace: Partial<Pace> = {
  ...realPace,
  takeUp: [2_000, 6_000],
  tools: [3_000, 6_000],
  sound: [200, 600],
};

/** Slow enough to watch an agent work. */
const wordMs = 700;

/** The server of `npm run dev`: threads of every kind, and the samples of every subject. */
export function sampleServer(options: StandInOptions = {}): StandIn {
  const server = new StandIn({ port: 8781, ...options });
  server.wordMs = wordMs;
  server.add(...harbourThreads(), ...otherProjectThreads(), migrationThread());
  for (const subject of subjects) subject.samples?.(server.state(subject), server);
  return server;
}

/** A smaller server with other threads, for trying the app with two servers. */
export function secondSampleServer(options: StandInOptions = {}): StandIn {
  const server = new StandIn({ port: 8783, name: 'Boathouse', code: 'BOAT5678', ...options });
  server.wordMs = wordMs;
  server.add(...homeLabThreads());
  for (const subject of subjects) subject.secondSamples?.(server.state(subject), server);
  return server;
}
