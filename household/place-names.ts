import { routed } from './web';

export const placeNamesName = 'places.vuro.test';

/** Where an app asks for the address of a place. */
export const placeNames = `https://${placeNamesName}/reverse?format=jsonv2&lat={latitude}&lon={longitude}`;

const streets = ['Orchard Road', 'Harbour Street', 'Church Walk', 'Station Road', 'Mill Lane', 'Meadow Way'];

/** Nobody lives nearer to the poles. */
const lastTown = 75;

/** Knows an address for every place in the town of the map, for those who say who they are. */
export const servePlaceNames = routed([
  [
    'GET',
    '/reverse',
    ({ query, headers }) => {
      if (!headers['user-agent']) return { status: 403, html: '<h1>Access blocked</h1>' };
      const [latitude, longitude] = ['lat', 'lon'].map((name) => Number(query.get(name))) as [number, number];
      if (!(Math.abs(latitude) < lastTown)) return { json: { error: 'Unable to geocode' } };
      // A street every 100 m or so, and a house every 20.
      const road = streets[Math.floor(Math.abs(latitude) * 1000) % streets.length]!;
      const house_number = String(1 + (Math.floor(Math.abs(longitude) * 4000) % 90));
      return { json: { address: { house_number, road, town: 'Longbrook', state: 'Riverland', country: 'Fairland' } } };
    },
  ],
]);
