import { Model } from '../base/model';
import { Records } from '../base/records';
import type { JsonRecord } from '../base/values';
import { platform } from '../platform/platform';
import { HomeScope } from './home-scope';

const shineMs = 5600;

class MainScreenStatics extends Model {
  themeName: 'dark' | 'light' = 'dark';
  globalScale = 1;
  /** The home that is open now, if one is. */
  home: HomeScope | undefined;
  demoMode = false;
  /** The hub's clock minus the phone's, in seconds. */
  hubTimeOffset = 0;
  /** The signed-in cloud account, as a list whose first entry counts. */
  userInfo: readonly JsonRecord[] = [];
  /** The component to go to, which shines for a moment. */
  highlightComponentId: string | undefined;
  /** The open home's components by id. */
  readonly componentsMap = new Records<JsonRecord>();

  get currentInstanceUid() {
    return this.home?.uid ?? '';
  }

  openHome(uid: string): HomeScope {
    this.home?.close();
    return (this.home = new HomeScope(uid));
  }

  /** Has a component come into view and shine for a moment. */
  highlight(id: string) {
    this.highlightComponentId = id;
    platform.clock.after(shineMs, () => {
      if (this.highlightComponentId === id) this.highlightComponentId = undefined;
    });
  }

  closeHome() {
    this.home?.close();
    this.home = undefined;
  }
}

export const MainScreen = new MainScreenStatics();
