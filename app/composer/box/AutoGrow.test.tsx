import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { AutoGrow } from './AutoGrow';
import { AutoGrowLine } from './AutoGrowLine';

const Growing = () => {
  const [text, setText] = useState('');
  return <AutoGrow aria-label="Box" value={text} maxRows={4} onChange={(event) => setText(event.target.value)} />;
};

test('a box grows line by line, then scrolls, and shrinks again', async () => {
  await render(<Growing />);
  const box = page.getByRole('textbox');
  const shown = () => {
    const { dataset, style, clientHeight, scrollHeight } = box.element() as HTMLTextAreaElement;
    return [dataset.rows, style.overflowY, scrollHeight > clientHeight + 1];
  };
  const steps: [string, string, string, boolean][] = [
    ['', '1', 'hidden', false],
    ['1\n2\n3', '3', 'hidden', false],
    ['1\n2\n3\n4\n5\n6', '4', 'auto', true],
    ['1\n2', '2', 'hidden', false],
  ];
  for (const [text, ...expected] of steps) {
    await box.fill(text);
    expect(shown()).toEqual(expected);
  }
});

const Line = ({ onEnter }: { onEnter: (text: string) => void }) => {
  const [text, setText] = useState('');
  return (
    <AutoGrowLine
      aria-label="Line"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onEnter={() => onEnter(text)}
    />
  );
};

test('a single-line box drops line breaks, and Enter submits unless an input method is composing', async () => {
  const onEnter = vi.fn();
  await render(<Line onEnter={onEnter} />);
  const line = page.getByRole('textbox');
  await line.fill('one\r\ntwo\n\nthree');
  await expect.element(line).toHaveValue('one two three');
  const box = line.element() as HTMLTextAreaElement;
  box.setSelectionRange(3, 3);
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}x');
  await expect.element(line).toHaveValue('one x two three');

  box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }));
  expect(onEnter).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onEnter).toHaveBeenCalledExactlyOnceWith('one x two three');
});
