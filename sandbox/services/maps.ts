import { FileReply, publicRoute } from '../routes.ts';
import { mapPlaces, placeOf } from '../sample/map.ts';

type Coordinates = { lat: number; lng: number };

/** `text` is a place id ("place_id:garden"), coordinates ("52.1,4.4") or a part of a place's name. */
function findCoordinates(text: string | null): Coordinates | undefined {
  const [, id] = /^place_id:(.*)/.exec(text ?? '') ?? [];
  const [lat = Number.NaN, lng = Number.NaN] = (text ?? '').split(',').map(Number);
  if (!id && !Number.isNaN(lat) && !Number.isNaN(lng)) return { lat, lng };
  return id ? placeOf(id) : mapPlaces.find(({ description }) => text && description.includes(text));
}

function metersBetween(from: Coordinates, to: Coordinates) {
  const east = (to.lng - from.lng) * 111_320 * Math.cos((from.lat * Math.PI) / 180);
  const north = (to.lat - from.lat) * 110_540;
  return Math.hypot(east, north);
}

/** Distances below 1.5 km are walked (80 metres a minute). For longer ones, a tram is taken (400 metres a minute). */
const travelMinutes = (meters: number) =>
  Math.max(1, Math.round(meters / (meters < 1500 ? 80 : 400)));

export const maps = [
  publicRoute('GET /api/place/autocomplete/json', ({ query }) => {
    const searchText = (query.get('input') ?? '').toLowerCase();
    const matchingPlaces = mapPlaces.filter(
      ({ description }) => searchText && description.toLowerCase().includes(searchText),
    );
    const predictions = matchingPlaces.map(({ placeId, description }) => ({
      id: placeId,
      place_id: placeId,
      description,
    }));
    return { status: matchingPlaces.length > 0 ? 'OK' : 'ZERO_RESULTS', predictions };
  }),
  publicRoute('GET /api/place/details/json', ({ query }) => {
    const place = placeOf(query.get('placeid') ?? '');
    if (!place) return { status: 'NOT_FOUND' };
    return { status: 'OK', result: { geometry: { location: { lat: place.lat, lng: place.lng } } } };
  }),
  publicRoute('GET /api/distancematrix/json', ({ query }) => {
    const [from, to] = [
      findCoordinates(query.get('origins')),
      findCoordinates(query.get('destinations')),
    ];
    if (!from || !to) return { status: 'OK', rows: [{ elements: [{ status: 'NOT_FOUND' }] }] };
    const meters = metersBetween(from, to);
    const distance = { text: `${(meters / 1000).toFixed(1)} km` };
    const duration = { text: `${travelMinutes(meters)} mins` };
    return { status: 'OK', rows: [{ elements: [{ status: 'OK', distance, duration }] }] };
  }),
  // Creates the images of the map, so that tests don't request them from a real map server.
  publicRoute('GET /tiles/:zoom/:x/:y', ({ params: { x, y } }) => {
    const color = (Number(x) + Number(y)) % 2 ? '#EEF3EA' : '#F4F1E8';
    return new FileReply(
      'image/svg+xml',
      `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256"><rect width="256" height="256" fill="${color}"/><path d="M0 90H256M150 0V256" stroke="#fff" stroke-width="10"/><path d="M0 200Q128 150 256 200" fill="none" stroke="#BBD7EA" stroke-width="14"/></svg>`,
    );
  }),
];
