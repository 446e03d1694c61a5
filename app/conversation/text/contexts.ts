import { createContext } from 'react';

/** The folder that the conversation works in. */
export const DocFolderContext = createContext('');

/** The server of the document on screen; null outside of one. The documents that it names are there too. */
export const DocServerContext = createContext<string | null>(null);
