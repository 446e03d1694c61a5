import { useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useLocation } from 'react-router';
import { usePaired } from '~/core/pairing/pairingHooks';
import { AskKey } from './AskKey';
import { placeInHeader } from './placeInHeader';
import './ask.css';

/** Pages without the ask key: conversations, and pages that start one or pair a server. */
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

/** Adds the "ask about this page" key to each page's header. */
export function AskKeySlot() {
  const { pathname } = useLocation();
  return usePaired() && !withoutKey.test(pathname) && <PlacedKey />;
}
