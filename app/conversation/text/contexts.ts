import { createContext } from 'react';

/** The folder that the conversation works in. */
export const DocFolderContext = createContext('');

/** The server of the document on screen, if that is not the usual one. The documents it names are there too. */
export const DocServerContext = createContext<string | null>(null);
