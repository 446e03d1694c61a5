import { beforeAll } from 'vitest';

// The files that one browser runs share its storage: none may find what another has left.
beforeAll(() => {
  localStorage.clear();
  sessionStorage.clear();
});
