import { JsonFile } from '../base/json-file';
import { Model } from '../base/model';
import { homeFile } from './home-files';

/** The user's own dashboard. */
class HomeScreenStatics extends Model {
  /** Ids of the components on it, in his order. */
  homeScreenWidgetsIdList: readonly number[] = [];
}

export const HomeScreen = new HomeScreenStatics();

export const dashboardFile = (uid: string) =>
  new JsonFile<readonly number[]>(homeFile(uid, 'home_screen', 'order_list.json'), [], (value): value is number[] =>
    Array.isArray(value),
  );
