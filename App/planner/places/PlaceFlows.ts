import { currentPageIf, isStillOnPage } from '../../shell/navigation/currentPage';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { AppConfig } from '../../shell/store/Config';
import { EventLog } from '../../shell/store/EventLog';
import { call, delay, type Flow, handleLatest, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import type { PlaceSuggestion, PlanLocation } from '../UiPlannerSlice';
import { requestMapService } from './mapService';

type SuggestionsReply = { predictions?: PlaceSuggestion[] };
type DetailsReply = {
  status?: string;
  result?: { geometry?: { location?: { lat: number; lng: number } } };
};

const SEARCH_DEBOUNCE_MS = 250;

const keyParameter = () => `&key=${AppConfig.googleAPIKey}`;

export const PlaceFlows = [
  /** Loads suggestions for the typed location. If the map service finds none, the previous suggestions stay. */
  handleLatest('UI_PLAN_SEARCH_PLACES', function* ({ text }) {
    yield* delay(SEARCH_DEBOUNCE_MS);
    if (!text || !(yield* select(StoreSelectors.getAppIsOnline))) return;
    try {
      const url = AppConfig.googleAutocompleteAPIUrl + encodeURIComponent(text) + keyParameter();
      const { predictions = [] } = yield* call(requestMapService<SuggestionsReply>, url);
      if (predictions.length > 0) yield* put(ActionCreators.uiPlanSetPlaces(predictions));
    } catch (error) {
      EventLog.logError(error);
    }
  }),

  handleLatest('UI_PLAN_PICK_PLACE', function* ({ place: { place_id, description } }): Flow {
    const page = yield* currentPageIf('plannerLocationAutocomplete');
    const url = `${AppConfig.googlePlaceDetailsAPIUrl}${keyParameter()}&placeid=${encodeURIComponent(place_id)}`;
    let location: PlanLocation = { description };
    try {
      const { status, result } = yield* call(requestMapService<DetailsReply>, url);
      const coordinates = result?.geometry?.location;
      if (status === 'OK' && coordinates)
        location = { description, placeId: place_id, ...coordinates };
    } catch (error) {
      EventLog.logError(error);
      ToastHelper.showError('Location not available', 'Please try again later');
      return;
    }
    if (!(yield* isStillOnPage(page))) return;
    yield* put(ActionCreators.uiPlanSetLocation(location));
    yield* put(ActionCreators.navBack());
  }),
];
