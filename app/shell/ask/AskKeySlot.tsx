import { useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocation } from 'react-router';
import { usePaired } from '~/core/pairing/pairingHooks';
import { AskKey } from './AskKey';
import { placeInHeader } from './placeInHeader';
import './ask.css';

/** Conversations, and pages that lead to one or to a server. */
const withoutKey = /^\/(t\/.*|new|share|pairing|welcome)$/;

function newSlot(): HTMLElement {
  const slot = document.createElement('span');
  slot.className = 'ask-slot';
  return slot;
}

function PlacedKey() {
  const [slot] = useState(newSlot);
  useLayoutEffect(() => placeInHeader(slot), [slot]);
  return createPortal(<AskKey />, slot);
}

/** Gives every page's header the key that asks about the page. */
export function AskKeySlot() {
  const { pathname } = useLocation();
  return usePaired() && !withoutKey.test(pathname) && <PlacedKey />;
}
