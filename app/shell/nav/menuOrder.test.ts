/*
 * Checks, with a Map in place of localStorage, how a stored menu order is repaired and saved, and
 * how a section trades places with its visible neighbour.
 */
import { expect, test, vi } from 'vitest';
import { type MenuSection, menuSectionIds } from './sections';

const key = 'mivora.chat.menuOrder';

const storage = new Map([[key, 'map,home,home,cellar']]);
vi.stubGlobal('localStorage', {
  getItem: (name: string) => storage.get(name) ?? null,
  setItem: (name: string, text: string) => storage.set(name, text),
  removeItem: (name: string) => storage.delete(name),
});
/**
 * Loaded after the stub, because a static import would be hoisted above it and create the store
 * first.
 */
const { menuOrder, moveMenuSection, saveMenuOrder } = await import('./menuOrder');

/** A new section of the menu changes nothing here. */
const sections: MenuSection[] = ['home', 'chats', 'people', 'mail', 'map', 'media', 'organiser'];

test('a stored order is repaired, and the default order is not stored', () => {
  const order = menuOrder.get().filter((id) => sections.includes(id));
  // Without the duplicate and the unknown id, map and home remain; media and organiser then go
  // after map, and chats, people and mail after home.
  expect(order.join(' ')).toBe('map media organiser home chats people mail');
  saveMenuOrder(['chats', 'home', 'people', 'mail', 'map', 'media', 'organiser']);
  expect(storage.get(key)).toBe('chats,home,people,mail,map,media,organiser');
  saveMenuOrder([...menuSectionIds]);
  expect(storage.has(key)).toBe(false);
});

const shown: MenuSection[] = ['home', 'chats', 'map', 'organiser'];
// Chats trades with map, the next one shown. Mail isn't shown, so its index is -1; without a check
// for that, -1 + 1 would pick home.
test.each([
  ['home', -1, 'home chats people mail map media organiser'],
  ['chats', 1, 'home map people mail chats media organiser'],
  ['organiser', 1, 'home chats people mail map media organiser'],
  ['mail', 1, 'home chats people mail map media organiser'],
] as const)('%s moves by %i among the sections that show', (id, step, order) => {
  expect(moveMenuSection(sections, shown, id, step).join(' ')).toBe(order);
});
