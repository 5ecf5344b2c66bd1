'use dom';
import type { DOMProps } from 'expo/dom';
import * as L from 'leaflet';
import { useEffect, useRef } from 'react';
import styles from './mapStyles';

export type Mark = { id: string; lat: number; lng: number; title: string; text: string };
type Point = { lat: number; lng: number };
type Props = {
  marks: Mark[];
  center: Point;
  /** Where the user is. */
  here?: Point;
  tiles: string;
  dom?: DOMProps;
};

/** Degrees from south to north that are in sight at first: places some kilometres apart. */
const SPAN = 0.2305;
/** Milliseconds for which the map goes on moving by itself after the last touch. */
const AFTER = 1000;

/** Of the zoom: as large as a finger needs them. */
const BUTTONS = '.leaflet-touch .leaflet-bar a { width: 44px; height: 44px; line-height: 44px; }';

/** Names come from other people, and the map takes texts for HTML: it gets elements. */
function element(name: 'b' | 'div', ...content: (string | Node)[]) {
  const made = document.createElement(name);
  made.append(...content);
  return made;
}

export default function PlanMap({ marks, center, here, tiles }: Props) {
  const box = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!box.current) return;
    const place = document.createElement('div');
    place.style.height = '100%';
    box.current.append(place);
    const north = { lat: center.lat + SPAN / 2, lng: center.lng };
    const south = { lat: center.lat - SPAN / 2, lng: center.lng };
    const map = L.map(place, { attributionControl: false }).fitBounds(L.latLngBounds(south, north));
    L.tileLayer(tiles).addTo(map);
    // Circles: the bundler takes no pictures from a style sheet, where the library has its pins.
    for (const mark of marks) {
      const circle = L.circleMarker(mark, {
        radius: 10,
        color: '#fff',
        fillColor: '#1F419B',
        fillOpacity: 1,
      })
        .bindPopup(
          element('div', element('b', mark.title), document.createElement('br'), mark.text),
        )
        .bindTooltip(element('div', mark.title))
        .addTo(map);
      const drawn = circle.getElement();
      drawn?.setAttribute('role', 'button');
      drawn?.setAttribute('aria-label', mark.title);
    }
    if (here)
      L.circleMarker(here, {
        radius: 6,
        color: '#fff',
        fillColor: '#007CCF',
        fillOpacity: 1,
      }).addTo(map);
    return () => {
      place.remove();
      // Ended in the middle of a move, it would fail at the next step of that.
      setTimeout(() => map.remove(), AFTER);
    };
  }, [marks, center, here, tiles]);
  return (
    <>
      <style>{styles + BUTTONS}</style>
      <div ref={box} style={{ width: '100%', height: '100%', minHeight: 300 }} />
    </>
  );
}
