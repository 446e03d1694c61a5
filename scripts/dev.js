// The page with hot reload, and two stand-ins for the user's servers with sample data.
import { parseArgs } from 'node:util';
import { createServer } from 'vite';

const { values } = parseArgs({ options: { port: { type: 'string', default: '5173' } } });

// The samples need no network, so their maps have no streets. Set the two variables to see a real style.
const emptyMapStyle = `data:application/json,${JSON.stringify({ version: 8, sources: {}, layers: [] })}`;
process.env.VITE_MAP_STYLE_LIGHT ??= emptyMapStyle;
process.env.VITE_MAP_STYLE_DARK ??= emptyMapStyle;

// The stand-ins start before the page's server, which reads the relay's address when it is created.
const loader = await createServer({
  cacheDir: 'node_modules/.vite-samples',
  optimizeDeps: { noDiscovery: true },
  server: { middlewareMode: true, ws: false, watch: null },
});
const { sampleServer, secondSampleServer } = await loader.ssrLoadModule('/tests/server/samples.ts');
const { openControlPort } = await loader.ssrLoadModule('/tests/server/control.ts');

const servers = [sampleServer(), secondSampleServer()];
// If a usual port is taken, any free one will do: the printed links name it.
for (const server of servers) await server.start().catch(() => server.start(0));
process.env.VITE_RELAY_BASE ??= servers[0].base;

const page = await createServer({ server: { port: Number(values.port) } });
await page.listen();
page.printUrls();

for (const server of servers) {
  const control = await openControlPort(server, server.port + 1).catch(() => openControlPort(server));
  const pairing = new URLSearchParams({ server: server.base, code: server.code });
  console.log(`\n  Sample server “${server.name}”`);
  console.log(`  Pair:   ${page.resolvedUrls?.local[0]}pairing?${pairing}`);
  console.log(`  Script: ${control} (see tests/server/control.ts)`);
}

console.log(`\n  To pair a TV, open ${page.resolvedUrls?.local[0]}pairing in a private window and choose`);
console.log('  “Pair from your phone”. Type its code in a paired window, under Settings → Devices → Pair a device.');
