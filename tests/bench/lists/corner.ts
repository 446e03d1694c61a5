import { dodgeCornerKeys, type Obstacle } from '~/shell/bars/corners/dodge';
import { compareTenths, type Figure } from '../figures';

const rowHeight = 48;
const keySize = 40;
const left = 342;

/** Places the keys of full screen over a list that has a key of its own in every row. */
function placeOver(rows: number): void {
  const height = rows * rowHeight;
  const keyAt = (top: number) => ({ left, right: left + keySize, top, bottom: top + keySize });
  const keys = [56, height / 2, height - 64].map((top) => ({ home: keyAt(top), stays: false }));
  const offsets = dodgeCornerKeys<number>({
    height,
    keys,
    controlsAt: (_, y) => [Math.floor(y / rowHeight)],
    obstacle: (row): Obstacle => ({ ...keyAt(row * rowHeight), whole: true }),
  });
  if (offsets.some((offset) => offset !== undefined)) throw new Error('A key stands where there is no place.');
}

/** One placing pass of the corner keys over a full list, against ten over the tenth of it that a phone shows. */
export async function shellCorner(): Promise<Figure[]> {
  const place = (rows: number, calls: number) => ({ run: () => placeOver(rows), calls });
  return [await compareTenths('shell.corner', place(200, 30), place(20, 300))];
}
