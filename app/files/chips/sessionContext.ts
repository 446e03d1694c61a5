import { createContext } from 'react';

/** The conversation being shown. Its server is the one that knows the files that the messages name. */
export const SessionIdContext = createContext('');
