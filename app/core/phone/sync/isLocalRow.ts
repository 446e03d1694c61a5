import type { SessionRow } from '~/core/sessions/sessionRow';

/** Whether a server's row is a chat that one of the user's phones carries. */
export const isLocalRow = ({ local, harness }: SessionRow) => local === true || harness === 'local';
