import type { TextKey } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

/** The CI result of a commit or a pull request. */
export interface CiState {
  /** "pending", "success", "failure" or "error"; any other word counts as pending. */
  state: string;
  url?: string | null;
  checks?: { name: string; state: string; url?: string | null }[] | null;
}

const texts: Partial<Record<string, TextKey>> = {
  success: 'ci.success',
  failure: 'ci.failure',
  error: 'ci.error',
};

/** The state itself if the app knows it, else "pending". */
export const knownCiState = (state: string) => (own(texts, state) ? state : 'pending');
export const ciStateKey = (state: string): TextKey => own(texts, state) ?? 'ci.pending';
