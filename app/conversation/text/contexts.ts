import { createContext } from 'react';

/** The conversation whose text is being drawn: its server knows the files that the words name. */
export const SessionIdContext = createContext('');

/** The folder that the conversation works in. */
export const DocFolderContext = createContext('');
