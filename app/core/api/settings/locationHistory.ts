import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { orNull } from '~/lib/data/fields';

const settings = v.object({ /** Null for ever. */ keep_days: orNull(v.number()) });
const path = '/map/history/settings';

/** How long the server keeps the places where the user has been. */
export const fetchLocationHistorySettings = (signal?: AbortSignal) => get(path, settings, signal);
export const saveHistoryKeep = (days: number | null) => post(path, { keep_days: days }, settings);

/** Deletes the places of one local day (2026-01-31), or all of them. */
export const forgetHistory = (what: { day: string } | { all: true }) => post('/map/history/forget', what);
