import { clearAllCaches } from '~/core/cache/lists';
import { enterDemoMode } from '~/core/pairing/serverBase';
import { installDemoServer } from './installDemoServer';

/** Switches the page to the demo server, with empty caches. */
export function enterDemo(): void {
  void clearAllCaches();
  installDemoServer();
  enterDemoMode();
}
