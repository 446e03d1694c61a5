import { createContext } from 'react';

/** The folder that the conversation works in. */
export const DocFolderContext = createContext('');
