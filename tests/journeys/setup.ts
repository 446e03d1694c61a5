import { afterAll, afterEach, beforeAll } from 'vitest';
import { closeBrowser, endTest, openBrowser } from './driver';

// This runs for each test file, while the files share their modules.
beforeAll(openBrowser);
afterEach(endTest);
afterAll(closeBrowser);
