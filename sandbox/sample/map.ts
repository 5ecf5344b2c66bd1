/** All places that the simulated map service can find. */
export const mapPlaces = [
  { placeId: 'station', description: 'Central Station, Leiden', lat: 52.1663, lng: 4.4817 },
  { placeId: 'market', description: 'Market Square, Leiden', lat: 52.1601, lng: 4.4926 },
  { placeId: 'canal', description: 'Canal Landing, Leiden', lat: 52.1587, lng: 4.4972 },
  { placeId: 'hostel', description: 'Hostel by the Park, Leiden', lat: 52.1536, lng: 4.5021 },
  {
    placeId: 'garden',
    description: 'Botanic Garden, West Gate, Leiden',
    lat: 52.1567,
    lng: 4.4842,
  },
  { placeId: 'pond', description: 'Pond Meadow, Leiden', lat: 52.1552, lng: 4.4819 },
  { placeId: 'school', description: 'Maple School, Leiden', lat: 52.1721, lng: 4.4901 },
  { placeId: 'airport', description: 'City Airport, Amsterdam', lat: 52.3105, lng: 4.7683 },
] as const;

/**
 * Because the list is declared `as const`, this is the union of the ids above, and a misspelt
 * place in a plan fails to compile.
 */
export type PlaceId = (typeof mapPlaces)[number]['placeId'];

/**
 * Accepts any string and returns undefined if no place has this id. The return type includes
 * undefined even for a `PlaceId`, so callers use `?.`.
 */
export const placeOf = (id: string) => mapPlaces.find(({ placeId }) => placeId === id);
