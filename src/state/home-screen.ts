import { JsonFile } from '../base/json-file';
import { Model } from '../base/model';
import { moveAmongShown } from '../base/move';
import { homeFile } from './home-files';
import { MainScreen } from './main-screen';

const dashboardFile = (uid: string) =>
  new JsonFile<readonly unknown[]>(homeFile(uid, 'home_screen', 'order_list.json'), [], (value): value is unknown[] =>
    Array.isArray(value),
  );

export const readDashboard = (uid: string) => dashboardFile(uid).read().map(String);

/** The user's own dashboard. */
class HomeScreenStatics extends Model {
  /**
   * Ids of the components on it, in his order. One that the hub doesn't list now keeps its place: it may be back in a
   * minute.
   */
  homeScreenWidgetsIdList: readonly string[] = [];

  add(id: string) {
    if (!this.homeScreenWidgetsIdList.includes(id)) this.#take([...this.homeScreenWidgetsIdList, id]);
  }

  remove(id: string) {
    this.#take(this.homeScreenWidgetsIdList.filter((other) => other !== id));
  }

  move(shown: readonly string[], from: number, to: number) {
    this.#take(moveAmongShown(this.homeScreenWidgetsIdList, shown, from, to));
  }

  #take(ids: readonly string[]) {
    this.homeScreenWidgetsIdList = ids;
    void dashboardFile(MainScreen.currentInstanceUid).write(ids);
  }
}

export const HomeScreen = new HomeScreenStatics();
