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
const { sampleServer, samplePace, secondSampleServer } = await loader.ssrLoadModule('/tests/server/samples.ts');
const { openControlPort } = await loader.ssrLoadModule('/tests/server/control.ts');

const servers = [sampleServer, secondSampleServer].map((create) => create({ pace: samplePace }));
// If a usual port is taken, any free one will do: the printed links name it.
for (const server of servers) await server.start().catch(() => server.start(0));
process.env.VITE_RELAY_BASE ??= servers[0].base;

// The samples have no phone that could speak, so replies are read in the browser until the user turns that off.
const speakHere = "localStorage['mivora.samplesSpeak'] ??= localStorage['mivora.webSpeakHere'] = '1';";
const samplesSpeak = {
  name: 'samples-speak',
  transformIndexHtml: () => [{ tag: 'script', children: speakHere, injectTo: 'head-prepend' }],
};

const page = await createServer({ plugins: [samplesSpeak], server: { port: Number(values.port) } });
await page.listen();

const site = page.resolvedUrls?.local[0];
const [full, small] = servers;
// With `add` the first server stays the current one, which is the only one that a browser speaks for.
const pairLink = ({ base, code }, more) => `${site}pairing?${new URLSearchParams({ server: base, code, ...more })}`;
const controls = [];
for (const server of servers) {
  controls.push(await openControlPort(server, server.port + 1).catch(() => openControlPort(server)));
}

console.log(`
  Open this link to pair your browser with the sample server “${full.name}”:
  ${pairLink(full)}

  Replies are read aloud in that browser, with a tune in place of a voice.
  Whatever you dictate, the samples write down a sentence of their own.

  To see the app with two servers, open this link as well and press Pair. “${small.name}” has less to show:
  ${pairLink(small, { add: '1' })}

  To pair a TV, open ${site}pairing in a private window and choose “Pair from your phone”.
  Type its code in the paired window, under Settings → This device → Devices → Pair a device.

  To script the servers (see tests/server/control.ts): ${controls.join(' and ')}`);
