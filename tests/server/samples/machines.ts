/*
 * Describes the machines that each sample server reports. The lists are functions, so times such
 * as `last_seen` count in seconds from the call, not from when the module was loaded.
 */
import { nowSeconds } from '~/lib/time';
import type { Json } from '../http/answers';
import { days, minutes } from './threads/script';

/**
 * The shell runs on both servers; only the state of the session service differs.
 */
const services = (sessiond: boolean) => ({
  shell: { service: 'mivora-shell', active: true },
  sessiond: { service: 'castwell-sessiond', active: sessiond },
});

/** The first sample server's own machine, and two others that it watches. */
export const deskMachines = (): Json[] => [
  {
    name: 'desk',
    role: 'server',
    local: true,
    sessions: 6,
    sessions_mem_mb: 3_480,
    mem_used_mb: 9_930,
    mem_total_mb: 16_000,
    mem_available_mb: 6_070,
    swap_total_mb: 4_096,
    swap_free_mb: 3_790,
    mem_stall_pct: 0.4,
    reaper: { last_run_at: nowSeconds() - 12 * minutes, closed_last_run: 1 },
    ...services(true),
  },
  { name: 'attic', role: 'backups', online: true, last_seen: nowSeconds() },
  { name: 'laptop', online: false, last_seen: nowSeconds() - 2 * days },
];

/**
 * Nearly out of memory: 440 of 4,000 MB are available, or 11 percent. Used and available add up to
 * the total, as they do for the desk.
 */
export const boathouseMachines = (): Json[] => [
  {
    name: 'boathouse',
    role: 'home lab',
    local: true,
    sessions: 2,
    mem_used_mb: 3_560,
    mem_total_mb: 4_000,
    mem_available_mb: 440,
    reaper: { mode: 'dry-run' },
    ...services(false),
  },
];
