'use dom';
import type { DOMProps } from 'expo/dom';
import * as L from 'leaflet';
import 'leaflet/dist/leaflet.css';
import { useEffect, useRef } from 'react';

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

const ZOOM = 13;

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
    const map = L.map(box.current, { attributionControl: false }).setView(center, ZOOM);
    L.tileLayer(tiles).addTo(map);
    // Circles: the bundler takes no pictures from a style sheet, where the library has its pins.
    for (const mark of marks) {
      L.circleMarker(mark, { radius: 10, color: '#fff', fillColor: '#1F419B', fillOpacity: 1 })
        .bindPopup(
          element('div', element('b', mark.title), document.createElement('br'), mark.text),
        )
        .bindTooltip(element('div', mark.title))
        .addTo(map);
    }
    if (here)
      L.circleMarker(here, {
        radius: 6,
        color: '#fff',
        fillColor: '#007CCF',
        fillOpacity: 1,
      }).addTo(map);
    return () => void map.remove();
  }, [marks, center, here, tiles]);
  return <div ref={box} style={{ width: '100%', height: '100%', minHeight: 300 }} />;
}
