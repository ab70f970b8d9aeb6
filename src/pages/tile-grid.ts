/** In grid units. */
export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Where in the order a tile can stand. */
interface Place {
  readonly index: number;
  /** The unit at its upper left, counted row by row. */
  readonly cell: number;
  /** The next tile in the order stands before this place all the same, in a gap that is too small for this one. */
  readonly isOutOfTurn: boolean;
}

/** Fills a grid as the browser does: each tile takes the first gap, row by row, that is large enough. */
function possiblePlaces(others: readonly Size[], carried: Size, gridWidth: number): readonly Place[] {
  const taken = new Set<number>();
  let firstFree = 0;
  const cellsFrom = (start: number, { width, height }: Size) =>
    Array.from({ length: width * height }, (_, at) => start + (at % width) + Math.floor(at / width) * gridWidth);
  const gapFor = (size: Size) => {
    let cell = firstFree;
    while ((cell % gridWidth) + size.width > gridWidth || cellsFrom(cell, size).some((one) => taken.has(one))) cell++;
    return cell;
  };
  const places = others.map((other, index) => {
    const [cell, next] = [gapFor(carried), gapFor(other)];
    for (const one of cellsFrom(next, other)) taken.add(one);
    while (taken.has(firstFree)) firstFree++;
    return { index, cell, isOutOfTurn: next < cell };
  });
  return [...places, { index: others.length, cell: gapFor(carried), isOutOfTurn: false }];
}

/**
 * Where in the order a tile belongs that is carried to this place, in units from the corner of the grid: there it
 * stands nearest to the finger. It depends on nothing else, so the tiles come to rest when the finger does.
 */
export function placeInOrder(sizes: readonly Size[], from: number, left: number, top: number, gridWidth: number) {
  const columns = Math.max(gridWidth, ...sizes.map(({ width }) => width));
  const places = possiblePlaces(sizes.toSpliced(from, 1), sizes[from]!, columns);
  const distance = ({ cell }: Place) => Math.hypot((cell % columns) - left, Math.floor(cell / columns) - top);
  const nearest = Math.min(...places.map(distance));
  const equal = places.filter((place) => distance(place) === nearest);
  const best =
    equal.find(({ index }) => index === from) ?? equal.find(({ isOutOfTurn }) => !isOutOfTurn) ?? equal.at(-1)!;
  return best.index;
}
