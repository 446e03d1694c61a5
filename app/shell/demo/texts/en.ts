/*
 * The demo's conversations and canned answer in English, as plain data without logic. Besides
 * being loaded for the app in English, it is imported directly by the demo's test, which builds
 * its threads from it. There `{connect}` stays as written, since only `loadDemoTexts` fills it in.
 */
import type { DemoTexts } from '~/shell/demo/demoTexts';

/**
 * The test spells out the four titles in this order, so a changed title must be changed there too.
 * It also counts on three `steps`: it expects three `working` events with a step, the last showing
 * `steps[2]`, and then one with null. Turns in `said` alternate and begin with the user, so
 * `said[0]` is a question and `said[1]` its answer. The backticks around `timeout` are escaped
 * because they stand inside a template string; those around the commit message aren't, as that
 * string has single quotes.
 */
export const demoTexts: DemoTexts = {
  talks: {
    tour: {
      title: 'What can Mivora do?',
      recap: 'What you can do here, and how to try it: type a reply.',
      said: [
        'What can I do with this app?',
        `Your coding agents run on your own computer. From here you can

1. **read** every conversation as it happens, and reply or start a new one
2. **listen** to the replies while the text follows along
3. **answer** an agent’s questions and approve its steps, wherever you are

This is the demo: the threads are made up and no agent is listening. Type a reply anyway, and see how an answer arrives.`,
      ],
    },
    loginTest: {
      title: 'Fix the flaky login test',
      recap: 'The login test raced the session cookie. It now waits for the redirect, and the fix is committed.',
      said: [
        'The login test fails about one run in ten. Can you find out why?',
        `Found it. The test clicks **Sign in** and reads the account page at once, but the session cookie is only set when the redirect has finished. On a slow run the page loads without it.

I made the test wait for the redirect instead of a fixed half second, then ran it 200 times: no failure.`,
        'Nice. Commit it, please.',
        'Done: `Wait for the redirect in the login test`. One file changed, and all tests pass.',
      ],
    },
    walk: {
      title: 'Plan a weekend walk',
      recap: 'A 14 km loop over the ridge, with a train home every hour.',
      said: [
        'Find me a day walk for Saturday that I can reach by train.',
        `Try the ridge loop, 14 km from station to station:

1. **9:12** train, there at **10:05**
2. Up through the beech wood to the ridge, about two hours
3. Lunch at the old mill, open until **15:00**
4. Down along the river to the next village

Trains home leave at 20 past every hour. It may rain after 16:00, so I would not start later.`,
      ],
    },
    releaseNotes: {
      title: 'Summarise the release notes',
      recap: 'The new release in five lines. Only the shorter timeout needs a look before you update.',
      said: [
        'Summarise the release notes of the new version in five lines.',
        `1. Pages load about a third faster on a cold start.
2. Forms keep what was typed when the connection drops.
3. The \`timeout\` option is now 10 s by default; it was 30 s.
4. Two old options are gone, and neither is used in this project.
5. Eleven fixes, most of them for right-to-left text.`,
      ],
    },
  },
  steps: ['Reading your message', 'Thinking it over', 'Writing a reply'],
  answer: `This is the demo, so no agent reads your message. With your own server, this thread’s agent would pick it up now and its answer would appear here, read aloud too if you like.

When you are ready, tap **{connect}** at the top.`,
};
