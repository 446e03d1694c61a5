import type { TextKey } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

/** Where a repository is published. */
export interface Forge {
  kind: string;
  host: string;
}

const names: Partial<Record<string, string>> = {
  github: 'GitHub',
  gitlab: 'GitLab',
  bitbucket: 'Bitbucket',
  forgejo: 'Forgejo',
  gitea: 'Gitea',
  sourcehut: 'sourcehut',
};

/** What a remote's forge is called; its host where the kind is not known. */
export function forgeName(remote: Forge | null | undefined): string {
  const { kind = '', host = '' } = remote ?? {};
  return host === 'codeberg.org' ? 'Codeberg' : (own(names, kind) ?? host);
}

/** An issue or a pull request in short: app#12. */
export const forgeIssueRef = (repo: string, number: number) => `${repo.split('/').at(-1)}#${number}`;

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
