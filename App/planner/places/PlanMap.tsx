'use dom';
import type { DOMProps } from 'expo/dom';
import * as L from 'leaflet';
import { useEffect, useRef } from 'react';
import { Colors } from '../../shell/theme/Colors';
import { Look } from '../../shell/theme/Look';
import type { IconName } from '../../widgets/getIconAttributes';
import { iconPaths } from '../../widgets/iconPaths';
import styles from './mapStyles';
import { layOutPlates } from './plates';

export type MarkerData = {
  lat: number;
  lng: number;
  title: string;
  text: string;
  iconName: IconName;
  color: string;
};
type Point = { lat: number; lng: number };
type Props = {
  markerData: MarkerData[];
  center: Point;
  userLocation?: Point;
  tileUrl: string;
  dom?: DOMProps;
};

/** Height of the area that is visible at first, in degrees of latitude: about 25 km. */
const INITIAL_HEIGHT_DEGREES = 0.2305;
/** The map's animations end within this many milliseconds after the last touch. */
const MAX_ANIMATION_MS = 1000;
const MARGIN = Look.space.l;
/** Space around an opened popup, so that it doesn't cover the zoom buttons (above) or the page's button (below). */
const POPUP_MARGIN = { above: 2 * (MARGIN + Look.minTouchSize), below: 96 };

const SHADOW_STYLE = `box-shadow: 0 2px 6px rgba(20,40,80,.16), 0 8px 24px rgba(20,40,80,.16);`;
const FOCUS_RING_STYLE = `outline: 2px solid ${Colors.skyBlue};`;
/** Must come after the styles of the map library, because it overrides some of them. */
const CUSTOM_STYLES = `
.leaflet-container { background: #F4F2EC; font-family: -apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, Helvetica, Arial, sans-serif; }
.plate { background: #fff; border-radius: 22px; filter: drop-shadow(0 1px 1px rgba(20,40,80,.2)) drop-shadow(0 4px 8px rgba(20,40,80,.24)); }
.plate::after { content: ''; position: absolute; left: 50%; bottom: -5px; width: 14px; height: 14px; margin-left: -7px; background: #fff; transform: rotate(45deg); border-radius: 2px; }
.stop { display: flex; align-items: center; justify-content: center; outline: none; }
.stop i { width: 34px; height: 34px; border-radius: 17px; display: flex; align-items: center; justify-content: center; color: #fff; }
.stop:hover i { opacity: .92; }
.stop:active i { opacity: .7; }
.stop:focus-visible i { ${FOCUS_RING_STYLE} outline-offset: 2px; }
.here { box-sizing: border-box; border: 3px solid #fff; border-radius: 9px; background: ${Colors.skyBlue}; box-shadow: 0 0 0 8px rgba(0,124,207,.18); }
.leaflet-container .leaflet-bar { border: 0; border-radius: 12px; overflow: hidden; ${SHADOW_STYLE} }
.leaflet-container .leaflet-bar a { width: 44px; height: 44px; display: flex; align-items: center; justify-content: center; color: ${Colors.darkBlue}; border-color: ${Look.dividerColor}; }
.leaflet-container .leaflet-bar a.leaflet-disabled { color: ${Look.disabledBorderColor}; }
.leaflet-container .leaflet-bar a:focus-visible { ${FOCUS_RING_STYLE} outline-offset: -2px; }
.leaflet-container .leaflet-left .leaflet-control { margin: 16px 0 0 16px; }
.leaflet-popup-content-wrapper { border-radius: 12px; ${SHADOW_STYLE} }
.leaflet-popup-tip { box-shadow: none; }
.leaflet-popup-content { margin: 10px 14px; font-size: 14px; line-height: 20px; color: ${Colors.textSecondary}; overflow-wrap: anywhere; }
.leaflet-popup-content b { display: block; font-size: 17px; line-height: 22px; font-weight: 600; color: ${Colors.textPrimary}; }
`;

const iconSvg = (iconName: IconName, size: number, strokeWidth: number) =>
  `<svg width="${size}" height="${size}" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="${strokeWidth}" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="${iconPaths[iconName]}"/></svg>`;

/**
 * Creates an HTML element. Pass elements to the map library instead of strings, because it renders strings as HTML, and
 * the texts were typed by users.
 */
function createElement(name: 'b' | 'div', ...content: (string | Node)[]) {
  const node = document.createElement(name);
  node.append(...content);
  return node;
}

const createStaticMarker = (at: L.LatLngExpression, icon: L.DivIconOptions) =>
  L.marker(at, { icon: L.divIcon(icon), interactive: false, keyboard: false, zIndexOffset: -1000 });

function addMarkers(map: L.Map, markerData: MarkerData[]) {
  const markers = markerData.map((data) => {
    const popupText = createElement('div', createElement('b', data.title), data.text);
    const marker = L.marker(data).bindPopup(popupText, {
      closeButton: false,
      maxWidth: 232,
      autoPanPaddingTopLeft: [MARGIN, POPUP_MARGIN.above],
      autoPanPaddingBottomRight: [MARGIN, POPUP_MARGIN.below],
    });
    marker.on('keydown', ({ originalEvent }) => {
      if (originalEvent.key === 'Escape') marker.closePopup();
      if (originalEvent.key !== ' ') return;
      originalEvent.preventDefault();
      marker.togglePopup();
    });
    return { data, marker };
  });
  const plates = L.layerGroup().addTo(map);
  const layOutMarkers = () => {
    plates.clearLayers();
    const spots = markers.map((each) => {
      const { x, y } = map.latLngToLayerPoint(each.data);
      return { ...each, x, y };
    });
    for (const plate of layOutPlates(spots, map.getSize().x - 2 * MARGIN)) {
      const { left, top, width, height } = plate;
      const corner = map.layerPointToLatLng([left, top]);
      createStaticMarker(corner, {
        className: 'plate',
        iconSize: [width, height],
        iconAnchor: [0, 0],
      }).addTo(plates);
      for (const { spot, ...position } of plate.markers) {
        const { marker, data } = spot;
        const [x, y] = [position.left - spot.x, position.top - spot.y];
        const icon = L.divIcon({
          className: 'stop',
          html: `<i style="background:${data.color}">${iconSvg(data.iconName, 18, 2)}</i>`,
          iconSize: [44, 44],
          iconAnchor: [-x, -y],
          popupAnchor: [x + 22, y + 4],
        });
        marker
          .setIcon(icon)
          .addTo(map)
          .getElement()
          ?.setAttribute('aria-label', data.text || data.title);
        marker.getPopup()?.update();
      }
    }
  };
  map.on('zoomend resize', layOutMarkers);
  layOutMarkers();
}

export default function PlanMap({ markerData, center, userLocation, tileUrl }: Props) {
  const container = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!container.current) return;
    const mapElement = document.createElement('div');
    mapElement.style.height = '100%';
    container.current.append(mapElement);
    const north = { lat: center.lat + INITIAL_HEIGHT_DEGREES / 2, lng: center.lng };
    const south = { lat: center.lat - INITIAL_HEIGHT_DEGREES / 2, lng: center.lng };
    const map = L.map(mapElement, { attributionControl: false, zoomControl: false });
    map.fitBounds(L.latLngBounds(south, north));
    L.tileLayer(tileUrl).addTo(map);
    const [zoomInText, zoomOutText] = [iconSvg('plus', 20, 1.75), iconSvg('minus', 20, 1.75)];
    L.control.zoom({ zoomInText, zoomOutText }).addTo(map);
    if (userLocation)
      createStaticMarker(userLocation, { className: 'here', iconSize: [18, 18] }).addTo(map);
    addMarkers(map, markerData);
    return () => {
      mapElement.remove();
      // Wait until running animations have ended. Otherwise, their next frame would throw an error.
      setTimeout(() => map.remove(), MAX_ANIMATION_MS);
    };
  }, [markerData, center, userLocation, tileUrl]);
  return (
    <>
      <style>{styles + CUSTOM_STYLES}</style>
      <div ref={container} style={{ width: '100%', height: '100%', minHeight: 300 }} />
    </>
  );
}
