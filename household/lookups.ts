import type { Surroundings } from './forms';
import type { Home } from './home';
import { iconSvg } from './homes/icons';

interface Row {
  readonly id: number;
  readonly text: string;
}

/** What the fields of forms refer to, by where it is looked up. */
const places: Readonly<Record<string, (home: Home) => readonly Row[]>> = {
  '/autocomplete/zones/': ({ data }) => data.zones.map(({ id, name }) => ({ id, text: name })),
  '/autocomplete/categories/': ({ data }) => data.categories.map(({ id, name }) => ({ id, text: name })),
};

export const surroundingsOf = (home: Home): Surroundings => ({
  finds: (id, place) =>
    place ? Boolean(places[place]?.(home).some((row) => String(row.id) === id)) : iconSvg(id, false) !== undefined,
  keep: (upload) => home.keep(upload),
});
