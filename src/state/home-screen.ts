import { JsonFile } from '../base/json-file';
import { Model } from '../base/model';
import { moveAmongShown } from '../base/move';
import { homeFile } from './home-files';
import { MainScreen } from './main-screen';

const dashboardFile = (uid: string) =>
  new JsonFile<readonly unknown[]>(homeFile(uid, 'home_screen', 'order_list.json'), [], Array.isArray);

export const readDashboard = (uid: string) => dashboardFile(uid).read().map(String);

/** The user's own dashboard. */
class HomeScreenStatics extends Model {
  /**
   * Ids of the components on it, in his order. One that the hub doesn't list now keeps its place: it may be back in a
   * minute.
   */
  homeScreenWidgetsIdList: readonly string[] = [];

  add(id: string) {
    this.#change((ids) => (ids.includes(id) ? ids : [...ids, id]));
  }

  remove(id: string) {
    this.#change((ids) => ids.filter((other) => other !== id));
  }

  move(shown: readonly string[], from: number, to: number) {
    this.#change((ids) => moveAmongShown(ids, shown, from, to));
  }

  /** Begins with what is stored: another tab may have changed it. */
  #change(run: (ids: readonly string[]) => readonly string[]) {
    const uid = MainScreen.currentInstanceUid;
    this.homeScreenWidgetsIdList = run(readDashboard(uid));
    void dashboardFile(uid).write(this.homeScreenWidgetsIdList);
  }
}

export const HomeScreen = new HomeScreenStatics();
