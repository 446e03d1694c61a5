import { useState } from 'react';
import { currentServerBase } from '~/core/pairing/serverBase';
import { settingsServer } from './pinnedServers';

/**
 * The server that was chosen for the settings when a page opened. It goes into every call of the page, because another
 * tab may choose another one meanwhile.
 */
export const useChosenServer = () => useState(() => settingsServer() ?? currentServerBase())[0];
